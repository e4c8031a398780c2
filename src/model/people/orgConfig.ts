// What an organisation configures: its tab bar, push proxy, brands, reactions and welcome post.
import * as v from 'valibot'
import { partial } from '../derive'
import { WelcomePostTemplateSchema } from '../feeds/postContent'
import {
  anyMap,
  boolean,
  type Infer,
  keyword,
  keywordOf,
  mapOf,
  nonEmptyListOf,
  nonEmptyString,
  oneOf,
  record,
  setOf,
  setting,
  string,
} from '../schema'

/** The id of an event or a subscription, followed by its arguments. */
const CallSchema = v.tupleWithRest([keyword], v.unknown())

const SubscriptionReferenceSchema = oneOf((input) => (Array.isArray(input) ? 'call' : 'id'), {
  call: CallSchema,
  id: keyword,
})

const RequiredPermissionSchema = oneOf((input) => (Array.isArray(input) ? 'withArguments' : 'key'), {
  withArguments: nonEmptyListOf(nonEmptyString),
  key: nonEmptyString,
})

export const TabSchema = record({
  dispatch: CallSchema,
  views: setOf(keyword),
  'material-icon-tag': nonEmptyString,
  name: setting(nonEmptyString),
  'name-sub': v.optional(SubscriptionReferenceSchema),
  'icon-class': v.optional(nonEmptyString),
  'badge-sub': v.optional(SubscriptionReferenceSchema),
  'show-badge-count?': v.optional(boolean),
  'required-org-feature': v.optional(nonEmptyString),
  'required-permissions': v.optional(setOf(RequiredPermissionSchema)),
})
export type Tab = Infer<typeof TabSchema>

const TabBarSchema = record({
  'tab-config': setting(mapOf(keyword, setting(partial(TabSchema)))),
  'tab-order': setting(v.array(keyword)),
})
export type TabBar = Infer<typeof TabBarSchema>

const PushRequestSchema = record({
  'request-type': keywordOf(['put', 'post', 'get']),
  template: record({
    url: string,
    headers: v.optional(anyMap),
    'form-params': v.optional(anyMap),
    body: v.optional(anyMap),
  }),
})

const PushProxySchema = v.strictTuple([
  keyword,
  record({ 'oauth-provider-id': string, 'push-request': v.optional(PushRequestSchema) }),
])

const ColourSetSchema = record({
  background: v.optional(string),
  foreground: v.optional(record({ 'primary-color': v.optional(string), 'secondary-color': v.optional(string) })),
})

const BrandSchema = record({
  logo: setting(string),
  name: setting(string),
  'header-footer': setting(ColourSetSchema),
  header: setting(ColourSetSchema),
  footer: setting(ColourSetSchema),
})
export type Brand = Infer<typeof BrandSchema>

export const OrgConfigSchema = record({
  'tab-bar': setting(TabBarSchema),
  'push-proxy': setting(PushProxySchema),
  'nps-prompt': setting(string),
  themes: setting(record({ brands: mapOf(keyword, setting(BrandSchema)) })),
  reactions: setting(
    record({
      'permitted-reaction-tags': v.optional(setOf(string)),
      'show-reaction-count-before-reacting?': v.optional(boolean),
    }),
  ),
  'welcome-announcement-template-path': setting(string),
  'welcome-announcement-template': setting(WelcomePostTemplateSchema),
  'forgotten-login-email': setting(string),
})
export type OrgConfig = Infer<typeof OrgConfigSchema>

export function showsBadgeCount(tab: Pick<Tab, 'show-badge-count?'>): boolean {
  return tab['show-badge-count?'] ?? true
}

export function showsReactionCountBeforeReacting(config: OrgConfig | null | undefined): boolean {
  return config?.reactions?.['show-reaction-count-before-reacting?'] ?? true
}

export function getThemedStylesPath(dynamicResourceUrl: string): string {
  return `${dynamicResourceUrl.replace(/\/+$/, '')}/themed-styles`
}
