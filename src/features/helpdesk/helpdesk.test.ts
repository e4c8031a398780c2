import { describe, expect, test, vi } from 'vitest'
import { anId, orgId } from '../../../test/support/records'
import { aSignedInState, startStory } from '../../../test/support/story'
import { dispatch, fill, onEffect } from '../../core/events'
import { getState, stateCell } from '../../core/store'
import { read } from '../../core/subscriptions'
import type { HelpdeskQuestions, Question, QuestionParameter } from '../../model/helpdesk/questions'
import { initialOrgState } from '../../state/org/orgState'
import { getHelpdesk } from './helpdesk'

const otherOrgId = anId(2)

function aQuestion(id: number, ancestry?: string, fields: Partial<Question> = {}): Question {
  return { id, ancestry, name: `Q${id}`, description: '', action: 'node', question_parameters: [], ...fields }
}

function aParameter(id: string, parameter_kind: string, data: unknown, visible = true) {
  return { parameter_id: id, parameter_name: id, parameter_kind, data, visible, mandatory: true } as QuestionParameter
}

function aSource(tag: string, questions: Question[], org_id = orgId) {
  return { 'helpdesk-source': { org_id, id: anId(1), tag, api_type: '', description: '', order_by: null }, questions }
}

type Sources = HelpdeskQuestions['helpdesk-questions']

const parameters = [
  aParameter('site', 'list', [{ id: 4 }]),
  aParameter('note', 'text', 'prefilled'),
  aParameter('queue', 'hierarchy', [{ id: 'first' }, { id: 'second' }], false),
  aParameter('priority', 'number', 0, false),
]
const fleet = aSource('fleet', [
  aQuestion(1),
  aQuestion(2, '1', { action: 'post', question_parameters: parameters }),
  aQuestion(3, '1', { action: 'static' }),
])
const staff = aSource('staff', [aQuestion(1), aQuestion(2)])

function start(copy?: Sources) {
  const state = aSignedInState()
  const story = startStory({ ...state, orgStates: { ...state.orgStates, [otherOrgId]: initialOrgState } })
  const save = vi.fn()
  onEffect('fileCacheOrApi', ({ ok, fail, finished }) => {
    dispatch(...(copy ? fill<HelpdeskQuestions>(ok, { 'helpdesk-questions': copy }) : fail))
    if (finished) dispatch(...finished)
  })
  onEffect('saveInFileCache', ({ data, finished }) => {
    save(data)
    if (finished) dispatch(...finished)
  })
  story.send('helpdesk/show-cached-index')
  return { ...story, save }
}

function open(...sources: Sources) {
  const story = start()
  story.take('helpdesk-question-index').answer({ 'helpdesk-questions': sources })
  return story
}

const getTags = () => read('helpdesk/sources').map(({ tag }) => tag)
const getListed = () => read('helpdesk/questions').map(({ question }) => question.name)
const getTopView = () => read('top-view')?.view
const anAnswer = (text: string) => ({
  'helpdesk-source': fleet['helpdesk-source'],
  'question-id': 2,
  'question-params': {},
  answer: { id: 1, text },
})

describe('the index', () => {
  test("shows this org's part of the phone's copy at once, and the service's reply replaces the copy", () => {
    const { take, save } = start([staff, aSource('foreign', [], otherOrgId)])
    expect(getTags()).toEqual(['staff'])
    take('helpdesk-question-index').answer({ 'helpdesk-questions': [staff, fleet] })
    expect(getTags()).toEqual(['staff', 'fleet'])
    expect(save.mock.calls).toEqual([[{ 'helpdesk-questions': [staff, fleet] }]])
  })

  test('is fresh for 50 seconds, and outlasts a failed reload', () => {
    const { send, take, wait } = open(staff)
    wait(49_999)
    send('helpdesk/show-cached-index')
    expect(() => take('helpdesk-question-index')).toThrow()
    wait(1)
    send('helpdesk/show-cached-index')
    send('helpdesk/show-cached-index')
    take('helpdesk-question-index').fail()
    expect(getTags()).toEqual(['staff'])
    expect(getState().warnings).toMatchObject([{ message: 'Could not fetch Help content. Using cached version.' }])
  })

  test('changes the org of its request, when it fails and when it arrives', () => {
    const { send, take } = start()
    const select = (selectedOrgId: string) => {
      stateCell.value = { ...getState(), selectedOrgId }
    }
    select(otherOrgId)
    take('helpdesk-question-index').fail()
    expect(getHelpdesk(getState(), orgId)).toMatchObject({ indexFailed: true, requestInProgress: false })

    select(orgId)
    send('helpdesk/show-cached-index')
    select(otherOrgId)
    take('helpdesk-question-index').answer({ 'helpdesk-questions': [staff] })
    expect(getHelpdesk(getState(), orgId)).toMatchObject({ questions: { staff: {} }, fileIoInProgress: false })
    expect(getHelpdesk(getState())).toBe(initialOrgState.helpdeskView)
  })

  test('lists questions by their order, without orphans, and marks what leads nowhere', () => {
    const { send } = open(
      aSource('hr', [
        aQuestion(9, undefined, { order: 2 }),
        aQuestion(7, undefined, { order: 2 }),
        aQuestion(8, undefined, { order: -1, action: 'dance' }),
        aQuestion(6),
        aQuestion(1, '5/7abc'),
        aQuestion(2, ''),
        aQuestion(3, '404'),
      ]),
    )
    expect(getListed()).toEqual(['Q6', 'Q8', 'Q9', 'Q7'])
    expect(read('helpdesk/questions').map(({ isDeadEnd }) => isDeadEnd)).toEqual([true, true, true, false])
    send('helpdesk/choose-question', '7')
    expect(getListed()).toEqual(['Q1'])
    expect(read('helpdesk/questions-trail')).toMatchObject([{ name: 'Q7' }])
  })
})

describe('the path', () => {
  test('leads straight into an only root, which going back then shows', () => {
    const { send } = open(fleet)
    expect([getListed(), read('helpdesk/questions-trail')]).toEqual([['Q2', 'Q3'], []])
    send('helpdesk/pop-view')
    expect(getListed()).toEqual(['Q1'])
  })

  test('stops before an only root that is itself answered', () => {
    open(aSource('one', [aQuestion(1, undefined, { action: 'static' })]))
    expect(getListed()).toEqual(['Q1'])
  })

  test("skips an only root in both directions among several sources, also with the phone's back button", () => {
    const { send } = open(staff, fleet)
    send('helpdesk/choose-source', 'fleet')
    expect(getListed()).toEqual(['Q2', 'Q3'])
    send('android-back-button')
    expect([getHelpdesk(getState()).path, getTopView()]).toEqual([[], 'helpdesk/index-view'])
  })

  test('is kept during a visit to another tab, and starts over from within', () => {
    const { send } = open(fleet)
    send('helpdesk/show-question-details', '2')
    send('helpdesk/add-question-param', 'note', 'half a th')
    send('set-view', 'conversations-view')
    send('helpdesk/show-cached-index')
    expect(getTopView()).toBe('helpdesk/question-details-view')
    expect(read('helpdesk/current-params').note).toBe('half a th')
    send('helpdesk/show-cached-index')
    expect([getTopView(), getListed()]).toEqual(['helpdesk/questions-view', ['Q2', 'Q3']])
  })
})

describe('an answer', () => {
  test('is asked for once the form is complete, once only, and again after a failure', () => {
    const { send, take } = open(fleet)
    send('helpdesk/show-question-details', '2')
    send('helpdesk/show-answer', '2')
    expect(getTopView()).toBe('helpdesk/question-details-view')
    send('helpdesk/add-question-param', 'note', 'Leak')
    send('helpdesk/show-answer', '2')
    send('helpdesk/show-answer', '2')
    const first = take('helpdesk-answer-by-id')
    expect(first.params.body).toEqual({
      url: null,
      action: 'post',
      'question-params': { form_id: expect.any(String), site: 4, note: 'Leak', queue: 'first', priority: 0 },
    })
    first.fail()
    send('helpdesk/show-answer', '2')
    const second = take('helpdesk-answer-by-id')
    expect(second.params).toEqual(first.params)
    second.answer(anAnswer('Logged'))
    expect(read('helpdesk/view')).toMatchObject({ answer: { text: 'Logged' } })
    send('helpdesk/pop-view')
    expect([getTopView(), Object.keys(read('helpdesk/current-params'))]).toEqual([
      'helpdesk/question-details-view',
      ['form_id'],
    ])
  })

  test('comes of one ticket when the form is submitted again meanwhile, and of a second one only after a change', () => {
    const { send, take } = open(fleet)
    const submit = () => send('helpdesk/show-answer', '2')
    send('helpdesk/show-question-details', '2')
    send('helpdesk/add-question-param', 'note', 'Leak')
    submit()
    const first = take('helpdesk-answer-by-id')
    send('helpdesk/pop-view')
    submit()
    send('helpdesk/pop-view')
    first.answer(anAnswer('Logged'))
    expect(read('helpdesk/current-params').note).toBe('Leak')
    submit()
    expect([getTopView(), read('helpdesk/view').answer?.text]).toEqual(['helpdesk/answer-view', 'Logged'])

    send('helpdesk/pop-view')
    expect(read('helpdesk/current-params').note).toBeUndefined()
    send('helpdesk/add-question-param', 'site', 4)
    send('helpdesk/add-question-param', 'note', 'Drip')
    submit()
    send('helpdesk/pop-view')
    send('helpdesk/add-question-param', 'note', 'Flood')
    submit()
    const [mistaken, mended] = [take('helpdesk-answer-by-id'), take('helpdesk-answer-by-id')]
    mistaken.answer(anAnswer('Dripping'))
    expect(read('helpdesk/view').answer).toBeNull()
    mended.answer(anAnswer('Flooded'))
    expect(read('helpdesk/view').answer?.text).toBe('Flooded')
  })

  test('takes nothing from a question that was left, whose failure is told', () => {
    const { send, take } = open(fleet)
    const notices = () => getState().warnings?.map(({ message }) => message.split(':')[0])
    send('helpdesk/show-question-details', '2')
    send('helpdesk/add-question-param', 'note', 'Private')
    send('helpdesk/show-answer', '2')
    send('helpdesk/pop-view')
    send('helpdesk/pop-view')
    send('helpdesk/show-answer', '3')
    const [left, current] = [take('helpdesk-answer-by-id'), take('helpdesk-answer-by-id')]
    expect(Object.keys(current.params.body['question-params'])).toEqual(['form_id'])
    left.fail()
    expect([read('helpdesk/view').asked?.questionId, notices()]).toEqual(['3', ['Q2']])

    send('set-view', 'conversations-view')
    current.fail()
    expect(notices()).toEqual(['Q2', 'Q3'])
  })
})
