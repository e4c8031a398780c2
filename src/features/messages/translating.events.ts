// Shows a message in the device's language, and in its own again. Translations are kept beside the messages, so that
// a message that is fetched again stays translated.
import { onEvent } from '../../core/events'
import type { State } from '../../core/store'
import type { ConversationMessage } from '../../model/conversations/message'
import { defaultLanguage, findTranslation } from '../../model/text/translations'
import type { MessageTranslation, ShownMessage } from '../../state/org/messages'
import { findOrgState, updateOrgState } from '../../state/org/orgState'
import { findTarget, type MessageTarget } from './storedMessages'

declare module '../../core/events' {
  interface Events {
    'not-your-message-flow/translate': [target: MessageTarget]
    'not-your-message-flow/show-original': [target: MessageTarget]
    'messages/rx-translated-message': [message: ConversationMessage]
  }
}

/** Undefined when the original is shown. That is also the case once the message is edited or the language changes. */
export function findTranslatedText(
  held: MessageTranslation | undefined,
  body: string | null,
  language: string | null,
): string | undefined {
  return held?.isShown && held.body === body ? findTranslation(held.body_translations, language) : undefined
}

export function findShownTranslation(state: State, { org_id, id, body }: ShownMessage): string | undefined {
  return findTranslatedText(findOrgState(state, org_id)?.messageTranslations.get(id), body, state.platform.language)
}

function withTranslation(state: State, { org_id, id }: ShownMessage, translation: MessageTranslation): State {
  return updateOrgState(state, org_id, (org) => ({ messageTranslations: org.messageTranslations.set(id, translation) }))
}

const toShown = ({ body, body_translations }: Pick<ShownMessage, 'body' | 'body_translations'>) => ({
  body,
  body_translations: body_translations ?? {},
  isShown: true,
})

onEvent('not-your-message-flow/translate', ({ state }, target) => {
  const message = findTarget(state, target)
  if (!message) return undefined
  const { language } = state.platform
  const earlier = findOrgState(state, target.orgId)?.messageTranslations.get(message.id)
  const known = [message, earlier ?? message]
    .map(toShown)
    .find((translation) => findTranslatedText(translation, message.body, language) !== undefined)
  if (known) return { state: withTranslation(state, message, known) }
  return {
    api: {
      operation: 'translate-message',
      params: { ...target, targetLang: language ?? defaultLanguage },
      ok: ['messages/rx-translated-message'],
      fail: ['warn', { level: 'warning', message: "Couldn't translate the message." }],
    },
  }
})

onEvent('messages/rx-translated-message', ({ state }, message) => ({
  state: withTranslation(state, message, toShown(message)),
}))

onEvent('not-your-message-flow/show-original', ({ state }, target) => {
  const message = findTarget(state, target)
  const held = findOrgState(state, target.orgId)?.messageTranslations.get(target.messageId)
  return message && held && { state: withTranslation(state, message, { ...held, isShown: false }) }
})
