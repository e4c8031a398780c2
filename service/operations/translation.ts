// Translating a message or a post. The stand-in knows no languages: where the sample data holds no translation, it
// puts the language's code before the text, as in "[de] Good morning".
import * as v from 'valibot'
import { TranslationRequestSchema } from '../../src/model/api/conversations'
import { extend } from '../../src/model/derive'
import { string } from '../../src/model/schema'
import { type Call, inConversation } from '../routing'
import { getLiveMessage } from '../threads'
import { toMessage } from '../views'

const TargetSchema = extend(TranslationRequestSchema, { 'target-lang': v.pipe(string, v.regex(/^[a-z]{2}/i)) })

/** Clients may ask for "de-AT", but look the answer up under "de". */
function withTranslation(call: Call, text: string | null, known: Readonly<Record<string, string>> | null | undefined) {
  const code = call.body(TargetSchema)['target-lang'].slice(0, 2).toLowerCase()
  return { [code]: `[${code}] ${text ?? ''}`, ...known }
}

export const translationRoutes = inConversation({
  'POST translate'(call) {
    const { conversation } = call.thread
    conversation.name_translations = withTranslation(call, conversation.name, conversation.name_translations)
    return { conversation }
  },

  'POST messages/:messageId/translate'(call) {
    const message = getLiveMessage(call.thread, call.params.messageId)
    message.body_translations = withTranslation(call, message.body, message.body_translations)
    return toMessage(call, message)
  },
})
