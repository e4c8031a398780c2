// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { createRoot } from 'react-dom/client'
import { expect, test } from 'vitest'
import { aFeedPost, aGroup, anId, orgId } from '../../../test/support/records'
import { aSignedInState, notFound, startStory } from '../../../test/support/story'
import { setLogWriter } from '../../core/log'
import { getState, stateCell } from '../../core/store'
import { showFrame } from '../../core/subscriptions'
import type { ParticipantFeedPost } from '../../model/feeds/feedPost'
import type { Group } from '../../model/groups/group'
import { toEntryByLastMessage } from '../../state/org/conversationLists'
import { updateList, withOutdatedLists } from '../../state/windowList/addresses'
import { endFetch } from '../../state/windowList/fetching'
import { WindowList } from './WindowList'

const address = ['conversations', orgId, false] as const

function Row({ item }: { item: ParticipantFeedPost }) {
  if (item.archived) throw new Error('broken row')
  return <li>{item.conversation_id.slice(-1)}</li>
}

const conversations = <WindowList address={address} id="list" Row={Row} sections={[{ section: 'A', label: 'Early' }]} />

const GroupRow = ({ item }: { item: Group }) => <li>{item.name}</li>

async function mount(list = conversations) {
  const container = document.createElement('div')
  const root = createRoot(container)
  await act(async () => root.render(list))
  return { container, unmount: () => act(async () => root.unmount()) }
}

test('only a list that was never filled is fetched when shown, and leaving does not lose the reply', async () => {
  const story = startStory()
  await (await mount()).unmount()
  await (await mount()).unmount()
  story.take('user-newsfeed').answer({ posts: [aFeedPost({ conversation_id: anId(7) })] })
  const { container, unmount } = await mount()
  expect(container.textContent).toBe('7')
  await unmount()
})

test('groups are fetched again whenever they are shown, as nobody tells that one is new or has another name', async () => {
  const story = startStory()
  const groups = <WindowList address={['directory-groups', orgId, 'rootGroupsList']} id="list" Row={GroupRow} />
  const list = await mount(groups)
  story.take('get-root-groups-in-org').answer([aGroup({ id: anId(1), name: 'Deck' })])
  await list.unmount()

  const { container, unmount } = await mount(groups)
  expect(container.textContent).toBe('Deck')
  const [renamed, added] = [aGroup({ id: anId(1), name: 'Bridge' }), aGroup({ id: anId(2), name: 'Galley' })]
  story.take('get-root-groups-in-org').answer([renamed, { ...added, sort_name: 'z' }])
  await act(async () => showFrame())
  expect(container.textContent).toBe('BridgeGalley')
  await unmount()
})

test('My Uploads says "Trying again…" when it could not be loaded, and does try again', async () => {
  const story = startStory(withOutdatedLists(aSignedInState()))
  story.send('my-uploads/show')
  story.take('get-org-user-file-uploads').answer({ 'file-uploads': [] })
  story.send('my-uploads/show')
  const { container, unmount } = await mount(<WindowList address={['uploads', orgId]} id="list" Row={() => <li />} />)
  story.take('get-org-user-file-uploads').fail()
  await act(async () => showFrame())
  expect(container.textContent).toContain('Trying again…')
  story.wait(60_000)
  await act(async () => showFrame())
  story.take('get-org-user-file-uploads').answer({ 'file-uploads': [] })
  await unmount()
})

test('a list that the service refuses says so itself, without a notice', async () => {
  const story = startStory()
  const { container, unmount } = await mount()
  story.take('user-newsfeed').fail(notFound)
  await act(async () => showFrame())
  expect([container.querySelector('h2')?.textContent, getState().warnings]).toEqual(['This is not available', null])
  await unmount()
})

test('entries stand in their sections, and a broken row takes no other with it', async () => {
  startStory()
  setLogWriter(() => {})
  const entries = (['B', null, 'A', 'A'] as const).map((section, n) => ({
    ...toEntryByLastMessage(aFeedPost({ conversation_id: anId(n), archived: n === 2 })),
    section,
  }))
  stateCell.value = updateList(getState(), address, (list) => endFetch({ ...list, showing: entries }))
  const { container, unmount } = await mount()
  const sections = [...container.querySelectorAll('.list-section')].map((section) => section.textContent)
  expect(sections).toEqual(['1', expect.stringMatching(/^EarlyRendering error!.*3$/), '0'])
  await unmount()
})
