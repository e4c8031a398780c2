// The tolkapps that a user may open, and the address at which one opens.
import type { AppUrlBodyParamsSchema } from '../../model/api/tolkapps'
import type { Sendable, Uuid } from '../../model/schema'
import type { TolkappPlatform } from '../../model/tolkapps/target'
import { IframeUrlSchema, TolkappsReplySchema } from '../../model/tolkapps/tolkapp'
import { path } from '../address'
import { one, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type OfOrgUser } from './params'

type Opening = OfOrgUser & { tolkappId: Uuid; platform: TolkappPlatform; urlTemplate?: string | undefined }

export const tolkappOperations = {
  'get-org-tolkapps': (user: OfOrgUser) =>
    request('GET', belowOrgUser(user, path`available-apps`)).then(pageIn('apps', TolkappsReplySchema)),

  'get-tolkapp-url': ({ tolkappId, platform, urlTemplate, ...user }: Opening) =>
    request('POST', belowOrgUser(user, path`tolkapps/${tolkappId}/app-url`), {
      body: { platform, 'url-template': urlTemplate } satisfies Sendable<typeof AppUrlBodyParamsSchema>,
    }).then(one(IframeUrlSchema)),
}
