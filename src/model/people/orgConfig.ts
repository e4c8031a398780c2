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
  name: v.optional(nonEmptyString),
  'name-sub': v.optional(SubscriptionReferenceSchema),
  'icon-class': v.optional(nonEmptyString),
  'badge-sub': v.optional(SubscriptionReferenceSchema),
  'show-badge-count?': v.optional(boolean),
  'required-org-feature': v.optional(nonEmptyString),
  'required-permissions': v.optional(setOf(RequiredPermissionSchema)),
})
export type Tab = Infer<typeof TabSchema>

export const TabBarSchema = record({
  'tab-config': v.optional(mapOf(keyword, partial(TabSchema))),
  'tab-order': v.optional(v.array(keyword)),
})
export type TabBar = Infer<typeof TabBarSchema>

export const OlderTabBarSchema = record({ tabs: mapOf(keyword, TabSchema), 'tab-display-order': v.array(keyword) })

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

export const BrandSchema = record({
  logo: string,
  name: v.optional(string),
  'header-footer': v.optional(ColourSetSchema),
  header: v.optional(ColourSetSchema),
  footer: v.optional(ColourSetSchema),
})
export type Brand = Infer<typeof BrandSchema>

export const ThemeAttributesSchema = record({
  'tolvar-theme-icon': v.optional(string),
  'tolvar-theme-primary': v.optional(string),
  'tolvar-theme-secondary': v.optional(string),
})

export const OrgConfigSchema = record({
  'tab-bar': v.optional(TabBarSchema),
  'push-proxy': v.optional(PushProxySchema),
  'nps-prompt': v.nullish(string),
  themes: v.optional(record({ brands: mapOf(keyword, BrandSchema) })),
  reactions: v.optional(
    record({
      'permitted-reaction-tags': v.optional(setOf(string)),
      'show-reaction-count-before-reacting?': v.optional(boolean),
    }),
  ),
  'welcome-announcement-template-path': v.optional(string),
  'welcome-announcement-template': v.optional(WelcomePostTemplateSchema),
  'forgotten-login-email': v.optional(string),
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
