// Writing in the editors of posts, group chats and polls.
import { chatIds, userIds } from '../../../service/seed/ids'
import type { AppEvent } from '../../../src/core/events'
import { getState } from '../../../src/core/store'
import { findSelectedOrgState, type OrgState } from '../../../src/state/org/orgState'
import { findTopView, isTopView } from '../../../src/state/viewStack'
import { choosing } from './choosing'
import { isInEditor } from './reader'
import { annId, longCalmMs, orgId, type Part, pickFavourite, type World } from './world'

/** What the editor on screen shows, and how Ann works it. */
interface Form {
  read(org: OrgState): string | null | undefined
  isLocked(org: OrgState): boolean
  type(text: string): AppEvent
  save: AppEvent
  leave: AppEvent
}

const postForm: Form = {
  read: ({ editConversationView: { conversation } }) => conversation.name,
  isLocked: ({ editConversationView: { inflight, readOnly } }) => inflight || readOnly,
  type: (name) => ['posts/change-post', { name }],
  save: ['newsfeed/upsert-adhoc-post', orgId],
  leave: ['newsfeed/leave-create-post-view'],
}

const chatForm: Form = {
  read: ({ conversationEditor }) => conversationEditor?.conversation.title,
  isLocked: ({ conversationEditor }) => conversationEditor?.inflight ?? true,
  type: (title) => ['conversation-editor/set-title', title],
  save: ['group-chat-editor/save!'],
  leave: ['pop-view'],
}

const forms: Record<string, Form> = {
  'newsfeed/create-post-view': postForm,
  'newsfeed/edit-post-view': postForm,
  'group-chat-editor': chatForm,
  'poll/editor': { ...chatForm, save: ['poll-editor/save!'] },
}

export function editing(world: World): Part {
  const { send, ledger, data, callAs, comeToRest, reader, network, wait } = world
  const choices = choosing(world)
  /** What the editor on screen opened with. */
  let opened: string | undefined
  let count = 0
  const getOrg = () => findSelectedOrgState(getState()) as OrgState
  const findForm = () => forms[findTopView(getState())?.view ?? '']

  function findOwnPost(pick: number) {
    const own = reader.turnTo('posts').filter((post) => post.conversation_creator_id === annId)
    return pickFavourite(own, pick)
  }

  function type() {
    const form = findForm()
    if (!form || form.isLocked(getOrg())) return
    const text = `own title ${++count}`
    ledger.type(text, form.read(getOrg()))
    send(...form.type(text))
  }

  function save() {
    const form = findForm()
    if (!form || form.isLocked(getOrg())) return
    send(...form.save)
    // A chat cannot be saved before its people have come.
    if (form.isLocked(getOrg())) choices.save()
  }

  async function saveWithoutReply() {
    save()
    await wait(200)
    for (const request of network.requests.splice(0)) await request.arrive()
    network.loseAll()
    await wait(200)
  }

  /** The editor with this text has been closed, which gives up what no Share holds. */
  function giveUp(text: string | null | undefined) {
    const { unsharedPosts } = findSelectedOrgState(getState()) ?? {}
    const isShared = unsharedPosts?.some(({ conversation }) => conversation.name === text)
    if (isInEditor() || isShared) return
    ledger.forget(text)
    choices.giveUp()
  }

  function leaveDuringSave() {
    const form = findForm()
    if (!form?.isLocked(getOrg())) return
    const text = form.read(getOrg())
    send(...form.leave)
    giveUp(text)
  }

  function takeBack() {
    const form = findForm()
    if (!form || form.isLocked(getOrg()) || !opened) return
    ledger.type(opened, form.read(getOrg()))
    send(...form.type(opened))
  }

  function begin(...events: AppEvent[]) {
    // After a start, a page that asks for push alerts covers every other until the phone has registered.
    if (!reader.comeHome() || isInEditor() || !getState().platform.pushToken) return
    for (const event of events) send(...event)
    choices.begin()
    const text = findForm()?.read(getOrg())
    opened = network.hasToldAll && text ? text : undefined
    type()
  }

  const beginPoll = () =>
    begin(
      ['poll-editor/start-new-poll'],
      ['conversation-editor/set-from-directory-selection', 'participant', [['user', userIds.ben]]],
    )

  return {
    steps: {
      'Ann begins a post': (pick) => begin(['newsfeed/create-adhoc-post', { asAnnouncement: pick % 3 === 0 }]),
      'Ann shares a post, and does not wait for it': () => {
        begin(['newsfeed/create-adhoc-post'])
        save()
        leaveDuringSave()
      },
      'Ann begins a group chat': () =>
        begin(['group-chat-editor/start-new-conversation', { addressees: [['user', userIds.ben]] }]),
      'Ann begins a poll': beginPoll,
      'Ann begins to change a post': (pick) => {
        const id = findOwnPost(pick)?.conversation_id
        if (!id) return
        begin(['newsfeed/edit-post', id])
        // The newest copy may still be on its way here, or there: a second Share of this post, with another text.
        const published = data.threads.get(id)?.conversation
        if (!network.hasToldAll) ledger.forget(published?.name)
        for (const { conversation: shared } of getOrg().unsharedPosts)
          if (shared.client_id === published?.client_id) ledger.forget(shared.name)
      },
      'Ann changes a post elsewhere': async (pick) => {
        const id = findOwnPost(pick)?.conversation_id
        const post = id && data.threads.get(id)?.conversation
        if (!post || post.deleted_at) return
        ledger.forget(post.name)
        await callAs('ann', 'PUT', `newsfeed/posts/${id}`, { content: { body: `own change elsewhere ${++count}` } })
      },
      'Ann deletes a post': (pick) => {
        const id = findOwnPost(pick)?.conversation_id
        if (id) send('newsfeed/retire-post', orgId, id)
      },
      'Ann begins to change a group chat': () =>
        begin(
          ['group-chat-editor/show-conversation-details', chatIds.newStarters],
          ['conversation-editor/switch-to-edit-mode'],
        ),
      'Ann begins to change a poll': () => {
        const id = chatIds.newFerryName
        if (!reader.comeHome() || isInEditor()) return
        if (getOrg().pollConversations.has(id))
          begin(['poll-editor/show-poll-details', id], ['conversation-editor/switch-to-edit-mode'])
        else send('conversations/refetch', orgId, id)
      },
      'Ann creates a poll, which changes elsewhere before she tries again': async () => {
        await comeToRest()
        if (!reader.comeHome() || isInEditor()) return
        beginPoll()
        const title = getOrg().conversationEditor?.conversation.title
        if (!title) return
        await saveWithoutReply()
        const created = [...data.threads.values()].find(({ conversation }) => conversation.name === title)
        if (created) await choices.changeElsewhere(created)
        await comeToRest()
        save()
        await comeToRest()
      },
      'the service refuses the next new post': () => {
        network.service.nextAnswers.push({ path: 'newsfeed/posts/create', status: 403 })
      },
      'Ann types into the editor': type,
      'Ann takes back what she typed': takeBack,
      'Ann takes back what a save without an answer has held': async () => {
        if (!opened) return
        type()
        await saveWithoutReply()
        takeBack()
        save()
      },
      ...choices.steps,
      'Ann saves': save,
      'Ann types and saves': () => {
        type()
        save()
      },
      'Ann leaves the editor': async () => {
        const form = findForm()
        if (!form) return
        const text = form.read(getOrg())
        send('editors/leave', form.leave)
        await comeToRest()
        giveUp(text)
      },
      'Ann leaves the editor during a save': leaveDuringSave,
    },
    upheavals: {
      'Ann creates a group, and tries again when no answer comes': async (pick) => {
        await comeToRest()
        if (!reader.comeHome() || isInEditor()) return
        const name = `own group ${++count}`
        ledger.type(name, undefined)
        send('mg-webui.views.directory/create-group')
        send('assoc-edit-group', orgId, { name, user_ids: new Set([userIds.ben]) })
        send('upsert-edit-group', orgId)
        await wait(200)
        if (pick % 3) for (const request of network.requests.splice(0)) await request.arrive()
        network.loseAll()
        await comeToRest()
        send('upsert-edit-group', orgId)
        await comeToRest()
        // The groups of a person stand in their profile too.
        network.hasUntold = true
        if (!isInEditor()) return
        ledger.forget(name)
        send('mg-webui.views.directory/cancel-edit-group', orgId)
      },
    },

    async finish() {
      network.service.nextAnswers.length = 0
      for (let rounds = 0; isInEditor() && rounds < 9; rounds++) {
        if (isTopView(getState(), 'directory-edit-group-view')) {
          // The end of the sign-in has cut its creation off. No frame tells of the new group in Ann's profile.
          send('upsert-edit-group', orgId)
          await comeToRest()
          network.service.stream.cut()
        } else if (!findForm()) send('pop-view')
        const editor = getOrg().conversationEditor
        if (editor?.activity === 'edit' && !editor.fetchedAddressees)
          send('conversation-editor/fetch-addressees', orgId, editor.id)
        await comeToRest()
        save()
        await comeToRest()
      }
      // Nobody can change a deleted post any more, but the text is still in the editor.
      const { id, name } = getOrg().editConversationView.conversation
      if (id && data.threads.get(id)?.conversation.deleted_at) ledger.forget(name)
      const leave = async () => {
        const form = findForm()
        if (form) send('editors/leave', form.leave)
        await comeToRest()
      }
      // An empty editor cannot be saved.
      await leave()
      // A post whose Share got no answer goes out again by itself. One that was refused is the next new one.
      await comeToRest(undefined, getOrg().unsharedPosts.length > 0 ? longCalmMs : undefined)
      for (let left = getOrg().unsharedPosts.length; left > 0; left--) {
        send('newsfeed/create-adhoc-post')
        save()
        await comeToRest()
        await leave()
      }
    },
  }
}
