// The ferry company's two helpdesk sources, with their questions and answers.
import type { Answer, Question, QuestionParameter } from '../../src/model/helpdesk/questions'
import type { HelpdeskSourceDescription } from '../../src/model/helpdesk/source'
import type { StoredFile } from '../data'
import { fixedId, orgIds } from './ids'
import { getPicturePath } from './pictures'
import { samplePage } from './samplePage'

/** A question without `answer` is a node, unless it logs a ticket. An answer's `{name}` stands for that parameter. */
type SampleQuestion = Question & { answer?: Pick<Answer, 'template' | 'text'> }

/**
 * `ancestry` lists the ids of the parents from the top down, separated by slashes: "1/2" puts
 * question 3 below 2, which is below 1. It is `null` at the top. Ids need to be unique only within
 * one source, and both sources start from 1.
 */
function question(
  id: number,
  ancestry: string | null,
  name: string,
  rest: Partial<SampleQuestion> = {},
): SampleQuestion {
  // This is only the default. `rest` is spread last, so question 6 keeps its own action, "get",
  // although it has an answer.
  const action = rest.answer ? 'static' : 'node'
  return { id, ancestry, name, description: name, action, order: id, question_parameters: [], ...rest }
}

/**
 * The id is also the name, and it is what an answer puts in braces, as in {harbour}. What `data`
 * holds depends on the kind: options for a list or hierarchy, a plain value for the others.
 * Because of the cast the compiler does not check that the two match.
 */
function parameter(kind: QuestionParameter['parameter_kind'], id: string, hint: string, data: unknown) {
  const fields = { parameter_id: id, parameter_kind: kind, parameter_name: id, hint, data }
  return { ...fields, mandatory: true, visible: true } as QuestionParameter
}

/**
 * Returns a changed copy, as `hidden` does, so the two can be combined.
 */
const optional = (field: QuestionParameter) => ({ ...field, mandatory: false })
const hidden = (field: QuestionParameter) => ({ ...field, visible: false })
/**
 * The name serves as the id too, so options within one parameter need different names. Without
 * further arguments `children` is an empty array, which makes the option a leaf.
 */
const option = (name: string, ...children: object[]) => ({ id: name, name, children })

/**
 * Cells, rows and list items have no end tags, which HTML allows but an XML parser would refuse.
 */
const holidayAnswer = `<p>Everybody has <b>25 days</b> a year, and more after some years of service.</p>
<table>
  <tr><th>Years with us<th>Days
  <tr><td>Up to 5<td>25
  <tr><td>More than 5<td>28
</table>
<ul>
  <li>Ask your manager four weeks ahead.
  <li>Look at the <a href="https://apps.example.org/timetable?season=summer">summer timetable</a> first.
  <li>The rest is in the <a href="https://handbook.example.org/holidays">staff handbook</a>.
</ul>
<img src="${getPicturePath('sunset')}" alt="A ferry at sunset">`

/**
 * Used both to store the page and as the text of the iframe answer, so that the answer leads to a
 * page that exists.
 */
const musterPlanPath = '/helpdesk/muster-plan'

export const helpdeskFiles: [string, StoredFile][] = [
  [musterPlanPath, samplePage('Muster plan', '<p>Deck crew at station A, galley at B, engine room at C.</p>')],
]

/**
 * "Pensions" has neither an answer nor children, so it is a node with nothing below it.
 */
const staffQuestions = [
  question(1, null, 'Time off'),
  question(2, '1', 'Holidays'),
  question(3, '1/2', 'How many days of holiday do I have?', { answer: { template: 'html', text: holidayAnswer } }),
  question(4, '1', 'What do I do when I am ill?', {
    answer: {
      template: 'text',
      text: 'Ring the duty officer before your shift starts.\nFrom day four we need a note.',
    },
  }),
  question(5, null, 'Uniform'),
  question(6, '5', 'Where do I collect my uniform?', {
    action: 'get',
    url: 'uniform/collect',
    question_parameters: [parameter('list', 'harbour', 'Your harbour', [option('Skarvik'), option('Holm')])],
    answer: { template: 'text', text: 'At the ticket office in {harbour}, on weekdays until 15:00.' },
  }),
  question(7, null, 'Pensions'),
]

/**
 * Two levels deep: first the ship or the terminal, then a spot there.
 */
const places = [option('MF Skarvik', option('Car deck'), option('Galley')), option('Terminal', option('Waiting room'))]

/**
 * The fault report is sent with "post" and has no answer. Four of its parameters are visible, and
 * all of those but `urgent` are mandatory. The two hidden ones carry fixed values and stay
 * mandatory, since `hidden` changes only the visibility.
 */
const fleetQuestions = [
  question(1, null, 'Fleet'),
  question(2, '1', 'Report a fault', {
    action: 'post',
    url: 'tickets',
    question_parameters: [
      parameter('hierarchy', 'place', 'Where is it?', places),
      parameter('list', 'trade', 'What kind of fault?', [option('Electrical'), option('Plumbing'), option('Other')]),
      parameter('text', 'details', 'What is wrong?', ''),
      optional(parameter('boolean', 'urgent', 'It cannot wait until tomorrow', false)),
      hidden(parameter('number', 'priority', 'Priority', 3)),
      hidden(parameter('date', 'form_version', 'Version of the form', '2024-03-05')),
    ],
  }),
  question(3, '1', 'Where is my muster station?', { answer: { template: 'iframe', text: musterPlanPath } }),
]

/**
 * The number gives both the id and the place in the order, so it has to differ between sources.
 */
function source(number: number, tag: string, description: string): HelpdeskSourceDescription {
  const id = fixedId('helpdeskSource', number)
  return { org_id: orgIds.ferries, id, tag, api_type: 'sample', description, order_by: number }
}

export const helpdeskSources = [
  { source: source(1, 'Staff matters', 'Answers from the personnel office'), questions: staffQuestions },
  { source: source(2, 'On board', 'Answers from the fleet office'), questions: fleetQuestions },
]
