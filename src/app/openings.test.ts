import { expect, test } from 'vitest'
import { looks } from '../../service/seed/looks'
import { aConversation, anId, anOrg, benId, chatId, groupId, orgId } from '../../test/support/records'
import { aSignedInState, startStory } from '../../test/support/story'
import { type AppEvent, dispatch, fill, isOpening, onEffect, type Template } from '../core/events'
import { type DefinitionKind, definitions } from '../core/registry'
import { getState } from '../core/store'
import { read } from '../core/subscriptions'
import { withCached } from '../state/cache'
import { initialOrgState, updateSelectedOrgState } from '../state/org/orgState'
import { setView } from '../state/viewStack'

const getDefined = (kind: DefinitionKind) => definitions.flatMap(([of, id]) => (of === kind ? id : []))

const openings = getDefined('Events').filter(isOpening)
const effects = getDefined('Effects').filter((name) => !name.startsWith('dispatch')) as 'fetchStale'[]

const page = ['orgs-view']
const chat = [orgId, chatId]
const argumentsById: Record<string, unknown[]> = {
  'set-view': page,
  'push-view': page,
  'select-org': [orgId],
  'push-directory-show-org-user-view': [orgId, benId],
  'mg-webui.markup.mentions/show-profile': [benId],
  'push-directory-show-group-view': [orgId, groupId],
  'directory/push-org-drilldown-view': [{ id: orgId }],
  'directory/push-group-drilldown-view': [{ id: groupId }],
  'push-conversations-show-messages-view': chat,
  'notifications/push-activity-notification-show-object-view': chat,
  'poll/push-results-view': chat,
  'conversations/push-show-details-view': chat,
  'newsfeed/show-post-details': [chatId],
  'timelines/show-org-timeline': ['#safety'],
  'timelines/push-org-timeline-view': ['#safety'],
  'tolkapps/request-url': [anId(1)],
  'tolkapps/request-templated-url': [anId(1), 'https://rota.example.org'],
  'tolkapps/open-tolkapp-iframe': [{ orgId }, 'https://rota.example.org'],
}

/** For the pages that open only when their content is there. */
const replies: Record<string, unknown> = {
  'get-org-tolkapps': { apps: [] },
  'get-tolkapp-url': { iframe_url: 'https://rota.example.org', target: 'iframe' },
}

/** What a page may do as it opens: fetch its content, and mark it as read. */
const harmless = [
  /^(get|find|admin)-|^(user-newsfeed|registered-auth-tokens|log-action|clear-auth-user-notification-count)$/,
  /^(fetchStale|fileCacheOrApi|loadDrafts|updateStoredTheme|sendOnStream|setAppIconBadgeNumber|setCrashReportUser)$/,
]

test.each(openings)('%s opens a page, and does nothing else', (id) => {
  const elsewhere = setView(aSignedInState(), { view: 'manage-settings-view' })
  const { send } = startStory(
    updateSelectedOrgState(elsewhere, ({ conversations, conversationsView }) => ({
      conversations: withCached(conversations, [aConversation({ type: 'group' })], (one) => one.id, new Date()),
      conversationsView: { ...conversationsView, selectedConversationId: chatId },
    })),
  )
  const done: string[] = []
  for (const name of effects) onEffect(name, () => done.push(name))
  onEffect('api', ({ operation, ok }) => {
    done.push(operation)
    if (operation in replies) dispatch(...fill(ok as Template<unknown>, replies[operation]))
  })
  send(...([id, ...(argumentsById[id] ?? [])] as unknown as AppEvent))
  expect(getState().viewStack.at(-1)?.view).not.toBe('manage-settings-view')
  expect(done.filter((name) => !harmless.some((pattern) => pattern.test(name)))).toEqual([])
})

test('details that are not there yet are fetched for the next tap', () => {
  const { send } = startStory()
  const fetched: unknown[] = []
  onEffect('fetchStale', (wanted) => fetched.push(wanted))
  send('conversations/push-show-details-view', orgId, chatId)
  expect(fetched).toEqual([{ orgId, conversations: [chatId] }])
  expect(getState().warnings).toHaveLength(1)
})

test.each([
  'push-conversations-show-messages-view',
  'conversations/push-show-details-view',
  'poll/push-results-view',
  'push-directory-show-org-user-view',
  'push-directory-show-group-view',
] as const)('with a record of another org, which this org could not show, %s opens nothing', (id) => {
  const signedIn = aSignedInState()
  const otherId = anId(1)
  const { send } = startStory({ ...signedIn, orgStates: { ...signedIn.orgStates, [otherId]: initialOrgState } })
  send(id, otherId, anId(2))
  expect(getState().viewStack).toEqual(signedIn.viewStack)
})

test('the tabs of the app and of the sample orgs name such events', () => {
  const order = ['apps', 'helpdesk', 'directory', 'conversations', 'newsfeed', 'activity', 'user-profile']
  const org = anOrg({ feature: new Set(['helpdesk', 'tolkapps']), config: { 'tab-bar': { 'tab-order': order } } })
  startStory({ ...aSignedInState(), orgs: { [orgId]: org } })
  const own = read('tab-bar-items').map(({ event: [id] }) => id)
  const ofSamples = Object.values(looks).flatMap(({ config }) =>
    Object.values(config?.['tab-bar']?.['tab-config'] ?? {}).map((tab) => tab?.dispatch?.[0]),
  )
  expect([own.length, ofSamples.length]).toEqual([7, 3])
  expect([...own, ...ofSamples].filter((id) => !isOpening(id))).toEqual([])
})
