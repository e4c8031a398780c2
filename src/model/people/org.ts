// An organisation, and the bodies that create and change one.
import { entityRecord } from '../entities/entityRecord'
import { HeritablePermissionDefinitionSchema } from '../permissions/rule'
import { anyMap, type Infer, instant, keywordOf, mapOf, setOf, setting, settingOrNull, string, uuid } from '../schema'
import { OrgConfigSchema } from './orgConfig'

const activeOrgStatuses = [
  'org.status/test',
  'org.status/partner',
  'org.status/prelaunch',
  'org.status/launch',
  'org.status/bau',
  'org.status.bau/at-risk',
] as const

const currentOrgStatuses = [...activeOrgStatuses, 'org.status/inactive', 'org.status/unlinked'] as const

const olderOrgStatuses = [
  'org-status/test',
  'org-status/partner',
  'org-status/prelaunch',
  'org-status/inactive',
] as const

const OrgStatusSchema = keywordOf([...currentOrgStatuses, ...olderOrgStatuses])

export const OrgSchema = entityRecord('mg-model.orgs.entities/Orgs', {
  id: uuid,
  name: string,
  nick: settingOrNull(string),
  theme: settingOrNull(string),
  tandcs: settingOrNull(string),
  default_country_code: settingOrNull(string),
  feature: setOf(string),
  /** Only the service follows them. */
  h_perms: settingOrNull(setOf(HeritablePermissionDefinitionSchema)),
  updated_at: settingOrNull(instant),
  status: setting(OrgStatusSchema),
  dynamic_resource_url: setting(string),
  filestore_url: setting(string),
  welcome_message: setting(string),
  report_email: setting(string),
  config: setting(OrgConfigSchema),
  bots: setting(mapOf(string, uuid)),
  org_app_url_prefixes: setting(mapOf(string, uuid)),
  external_id_config: setting(anyMap),
  help_urls: setting(anyMap),
})
export type Org = Infer<typeof OrgSchema>
