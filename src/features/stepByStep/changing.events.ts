// What the fields of the steps change in the draft.
import { onEvent } from '../../core/events'
import { findPicturePath } from '../../model/conversations/conversation'
import type { Uuid } from '../../model/schema'
import { type Draft, updateDraft } from '../../state/org/conversationDraft'
import { definePictureTarget } from '../../state/uploadTargets'

type Poll = Draft['pollConversation']

declare module '../../core/events' {
  interface Events {
    'assoc-edit-conversation': [fields: Partial<Draft['conversation']>]
    'assoc-edit-conversation-view': [fields: Pick<Draft, 'retire'>]
    'conversations/assoc-edit-shift-swap-conversation': [fields: Partial<Draft['shiftSwapConversation']>]
    'step-by-step/set-poll-deadline': [deadline: Date | null]
    'step-by-step/add-poll-option': []
    'step-by-step/describe-poll-option': [optionId: Uuid, text: string]
    'step-by-step/remove-poll-option': [optionId: Uuid]
  }
}

declare module '../../state/uploadTargets' {
  interface PictureTargets {
    'step-title-picture': []
    'step-option-picture': [optionId: Uuid]
  }
}

onEvent('assoc-edit-conversation', ({ state }, fields) => ({
  state: updateDraft(state, ({ conversation }) => ({ conversation: { ...conversation, ...fields } })),
}))

onEvent('assoc-edit-conversation-view', ({ state }, fields) => ({ state: updateDraft(state, () => fields) }))

onEvent('conversations/assoc-edit-shift-swap-conversation', ({ state }, fields) => ({
  state: updateDraft(state, (draft) => ({ shiftSwapConversation: { ...draft.shiftSwapConversation, ...fields } })),
}))

const changePoll = (change: (poll: Poll) => Partial<Poll>) => (draft: Draft) => ({
  pollConversation: { ...draft.pollConversation, ...change(draft.pollConversation) },
})

onEvent('step-by-step/set-poll-deadline', ({ state }, deadline) => ({
  state: updateDraft(
    state,
    changePoll(() => ({ poll_time: deadline })),
  ),
}))

onEvent('step-by-step/add-poll-option', ({ state, newId }) => {
  const add = changePoll((poll) => ({ option_ids: [...poll.option_ids, newId()] }))
  return { state: updateDraft(state, add) }
})

onEvent('step-by-step/describe-poll-option', ({ state }, id, text) => {
  const describe = changePoll((poll) => ({ option_descriptions: { ...poll.option_descriptions, [id]: text } }))
  return { state: updateDraft(state, describe) }
})

onEvent('step-by-step/remove-poll-option', ({ state }, id) => {
  const without = <Value>({ [id]: _, ...rest }: Record<Uuid, Value>) => rest
  const remove = changePoll((poll) => ({
    option_ids: poll.option_ids.filter((other) => other !== id),
    option_descriptions: without(poll.option_descriptions),
    option_pic_urls: without(poll.option_pic_urls),
  }))
  return { state: updateDraft(state, remove) }
})

definePictureTarget('step-title-picture', {
  read: (org) => findPicturePath(org.editConversationView.conversation),
  write: ({ editConversationView: draft }, _, path) => {
    const media_ref = path ? [{ type: 'image' as const, path }] : []
    const conversation = { ...draft.conversation, media_ref, conversation_pic_url: null, conversation_video_url: null }
    return { editConversationView: { ...draft, conversation } }
  },
})

definePictureTarget('step-option-picture', {
  read: (org, [, , id]) => org.editConversationView.pollConversation.option_pic_urls[id],
  write: ({ editConversationView: draft }, [, , id], path) => {
    if (!draft.pollConversation.option_ids.includes(id)) return {}
    const setPicture = changePoll((poll) => ({ option_pic_urls: { ...poll.option_pic_urls, [id]: path } }))
    return { editConversationView: { ...draft, ...setPicture(draft) } }
  },
})
