// An org's helpdesk: the index of its questions, and their answers. A ticket goes out as a mail.
import { randomUUID } from 'node:crypto'
import { hasRequiredValues } from '../../src/model/helpdesk/parameters'
import {
  type HelpdeskAnswer,
  HelpdeskAnswerRequestSchema,
  type HelpdeskQuestions,
  toText,
} from '../../src/model/helpdesk/questions'
import { refuse } from '../http'
import { inOrg, type OrgCall } from '../routing'
import { helpdeskSources } from '../seed/helpdesk'

/**
 * Both routes read their sources through this filter, so a tag or id that belongs to another org's
 * source ends in the 404 below.
 */
function getSources({ org }: OrgCall) {
  return helpdeskSources.filter(({ source }) => source.org_id === org.id)
}

/**
 * The list strips `answer` from each question, so its text reaches a client only through the POST
 * route, after the action and the mandatory parameters have been checked.
 */
export const helpdeskRoutes = inOrg({
  'GET org-users/:me/helpdesk/questions': (call): HelpdeskQuestions => ({
    'helpdesk-questions': getSources(call).map(({ source, questions }) => ({
      'helpdesk-source': source,
      questions: questions.map(({ answer: _, ...question }) => question),
    })),
  }),

  'POST org-users/:me/helpdesk/answer/:source/:question'(call): HelpdeskAnswer {
    const { params, origin, orgUser } = call
    const { source, questions } =
      getSources(call).find(({ source }) => source.tag === params.source || source.id === params.source) ??
      refuse(404, 'No such source')
    // Path parameters are strings, so the question's id is turned into text before the two are
    // compared.
    const question = questions.find(({ id }) => toText(id) === params.question) ?? refuse(404, 'No such question')
    const { action, 'question-params': values } = call.body(HelpdeskAnswerRequestSchema)
    if (action !== question.action) refuse(400, 'The question has another action')
    if (!hasRequiredValues(question, values)) refuse(400, 'A mandatory parameter is missing')

    if (action === 'post') {
      // The mail leaves only after the checks above have passed, so a refused request sends
      // nothing.
      call.sendMail({ to: 'helpdesk@example.org', text: `${orgUser.name}: ${question.name} ${toText(values)}` })
    }
    const { template, text: pattern } = question.answer ?? {}
    // For an iframe the stored text is a path and gets the origin in front. In other templates
    // each `{word}` is replaced by the value of that name: 'Gate {gate}' takes in `values.gate`. A
    // question without an answer gives undefined for both template and text.
    const text = template === 'iframe' ? origin + pattern : pattern?.replace(/{(\w+)}/g, (_, id) => toText(values[id]))
    return {
      'helpdesk-source': source,
      'question-id': question.id,
      'question-params': values,
      answer: { id: randomUUID(), name: question.name, template, text },
    }
  },
})
