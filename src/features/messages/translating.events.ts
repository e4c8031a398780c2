// Shows a message in the device's language, and in its own again. Translations are kept beside the messages, so that
// a message that is fetched again stays translated.
import { type Inputs, type Outcome, onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { ConversationMessage } from '../../model/conversations/message'
import { getPostSummary } from '../../model/feeds/feedPost'
import type { Uuid } from '../../model/schema'
import { defaultLanguage, getLanguageCode } from '../../model/text/translations'
import { findPost } from '../../state/org/feeds'
import { findTranslatedText, type MessageTranslation, type ShownMessage } from '../../state/org/messages'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { findTarget, type MessageTarget } from './storedMessages'

declare module '../../core/events' {
  interface Events {
    'not-your-message-flow/translate': [target: MessageTarget]
    'not-your-message-flow/show-original': [target: MessageTarget]
    /** For a comment under its post in a feed. */
    'newsfeed/translate-comment-in-summary': [target: MessageTarget]
    'newsfeed/show-original-comment-in-summary': [target: MessageTarget]
    'messages/rx-translated-message': [message: ConversationMessage]
  }
}

export function findShownTranslation(state: State, { org_id, id, body }: ShownMessage): string | undefined {
  return findTranslatedText(findOrgState(state, org_id)?.messageTranslations.get(id), body, state.platform.language)
}

function withTranslation(state: State, orgId: Uuid, messageId: Uuid, translation: MessageTranslation): State {
  return updateOrgState(state, orgId, (org) => ({
    messageTranslations: org.messageTranslations.set(messageId, translation),
  }))
}

type Translatable = Pick<ShownMessage, 'body' | 'body_translations'>

const toShown = ({ body, body_translations }: Translatable) => ({
  body,
  body_translations: body_translations ?? {},
  isShown: true,
})

function translate(state: State, target: MessageTarget, message: Translatable, targetLang: string): Outcome {
  const { orgId, messageId } = target
  const earlier = findOrgState(state, orgId)?.messageTranslations.get(messageId)
  const known = [message, earlier ?? message]
    .map(toShown)
    .find((translation) => findTranslatedText(translation, message.body, state.platform.language) !== undefined)
  if (known) return { state: withTranslation(state, orgId, messageId, known) }
  return {
    api: {
      operation: 'translate-message',
      params: { ...target, targetLang },
      about: messageId,
      ok: ['messages/rx-translated-message'],
      fail: ['warn', { level: 'warning', message: "Couldn't translate the message." }],
    },
  }
}

onEvent('not-your-message-flow/translate', ({ state }, target) => {
  const message = findTarget(state, target)
  return message && translate(state, target, message, state.platform.language ?? defaultLanguage)
})

onEvent('newsfeed/translate-comment-in-summary', ({ state }, target) => {
  const post = findPost(findOrgState(state, target.orgId), target.conversationId)
  const comment = post && getPostSummary(post).messages.find(({ id }) => id === target.messageId)
  return comment && translate(state, target, comment, getLanguageCode(state.platform.language))
})

onEvent('messages/rx-translated-message', ({ state }, message) => ({
  state: withTranslation(state, message.org_id, message.id, toShown(message)),
}))

function showOriginal({ state }: Inputs, { orgId, messageId }: MessageTarget): Outcome {
  const held = findOrgState(state, orgId)?.messageTranslations.get(messageId)
  return held && { state: withTranslation(state, orgId, messageId, { ...held, isShown: false }) }
}

onEvent('not-your-message-flow/show-original', showOriginal)
onEvent('newsfeed/show-original-comment-in-summary', showOriginal)
