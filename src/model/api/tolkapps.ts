// The parameters of the calls that list tolkapps, give their addresses and sign in to them.
import * as v from 'valibot'
import { extend, merge, nullishFields } from '../derive'
import { closedRecord, keyword, record, string, taggedPair, uuid } from '../schema'
import { TolkappPlatformSchema, TolkappTargetSchema } from '../tolkapps/target'
import { authenticatedParams, OrgPathParamSchema, OrgUserPathParamsSchema } from './request'

export const OrgTolkappPathParamsSchema = extend(OrgPathParamSchema, { 'tolkapp-id': uuid })
export const UserTolkappPathParamsSchema = extend(OrgUserPathParamsSchema, { 'tolkapp-id': uuid })

export const AppUrlBodyParamsSchema = record({
  platform: v.optional(TolkappPlatformSchema),
  'url-template': v.optional(string),
})

export const SamlInitiateParamsQuerySchema = record({ t: v.unknown() })
export const SamlLoginGetParamsQuerySchema = record({ SAMLRequest: string, RelayState: v.nullish(string) })
export const SamlLoginPostParamsBodySchema = extend(SamlLoginGetParamsQuerySchema, {
  Username: string,
  Password: string,
})

export const TolkappRequestSchema = taggedPair(keyword, {
  'mg-model.tolkapps.api.available-apps/available-apps-GET': authenticatedParams(OrgUserPathParamsSchema),
  'mg-model.tolkapps.api.app-url/iframe-url-GET': authenticatedParams(UserTolkappPathParamsSchema),
  'mg-model.tolkapps.api.app-url/app-url-POST': authenticatedParams(
    merge(AppUrlBodyParamsSchema, UserTolkappPathParamsSchema),
  ),
  'mg-model.tolkapps.sso.saml.api.initiate/saml-initiate-GET': authenticatedParams(UserTolkappPathParamsSchema),
  'mg-model.tolkapps.api/saml-metadata-GET': authenticatedParams(OrgTolkappPathParamsSchema),
})

export const AppUrlRequestDetailsSchema = nullishFields(
  record({ platform: TolkappPlatformSchema, 'url-template': string, target: TolkappTargetSchema, iframe_url: string }),
)

export const TolkappsAccessLogParamsSchema = closedRecord({
  org_id: uuid,
  app_id: uuid,
  user_id: uuid,
  request_details: v.optional(AppUrlRequestDetailsSchema),
})
