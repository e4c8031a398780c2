// Opening the helpdesk and loading its questions: from the phone's copy first, then from the service.
import { onEvent, onOpening } from '../../core/events'
import { isEqual } from '../../core/values'
import type { ApiFailure } from '../../model/api/failure'
import { isWithin } from '../../model/dates'
import { buildQuestionIndex } from '../../model/helpdesk/questionIndex'
import { type HelpdeskQuestions, HelpdeskQuestionsSchema } from '../../model/helpdesk/questions'
import type { Uuid } from '../../model/schema'
import { defineCachedReply } from '../../state/cachedReplies'
import type { HelpdeskView } from '../../state/org/helpdesk'
import { isTopView } from '../../state/viewStack'
import { getHelpdesk, isEmpty, withHelpdesk } from './helpdesk'
import { rebuildViewStack } from './path'

declare module '../../core/events' {
  interface Events {
    /** Opens the helpdesk. It asks the service for the questions unless the phone's copy is fresh. */
    'helpdesk/show-cached-index': []
    'helpdesk/fetch-question-index': [orgId: Uuid]
    'helpdesk/rx-question-index': [orgId: Uuid, origin: 'cache' | 'api', reply: HelpdeskQuestions]
    'helpdesk/question-index-error': [orgId: Uuid, failure: ApiFailure]
    'helpdesk/cache-io-finished': [orgId: Uuid]
  }
}

declare module '../../state/cachedReplies' {
  interface CachedReplies {
    'question-index.edn': HelpdeskQuestions
  }
}

const fileName = 'question-index.edn'
defineCachedReply(fileName, HelpdeskQuestionsSchema)

const freshForMs = 50_000

function isStale({ fetchedAt }: HelpdeskView, now: Date): boolean {
  return !fetchedAt || !isWithin(freshForMs, fetchedAt, now)
}

onOpening('helpdesk/show-cached-index', ({ state, now, newId }) => {
  const orgId = state.selectedOrgId
  if (!orgId) return undefined
  const helpdesk = getHelpdesk(state)
  const opened = rebuildViewStack(state, newId)
  if (!isStale(helpdesk, now) || helpdesk.fileIoInProgress || helpdesk.requestInProgress) return { state: opened }
  return {
    state: withHelpdesk(opened, { reloadingIndex: true, fileIoInProgress: true, indexFailed: false }),
    fileCacheOrApi: {
      fileName,
      ok: ['helpdesk/rx-question-index', orgId, 'cache'],
      fail: ['helpdesk/fetch-question-index', orgId],
      finished: ['helpdesk/cache-io-finished', orgId],
    },
  }
})

onEvent('helpdesk/fetch-question-index', ({ state }, orgId) => {
  const userId = state.user.authUser?.id
  if (!userId || !orgId || getHelpdesk(state, orgId).requestInProgress) return undefined
  return {
    state: withHelpdesk(state, { reloadingIndex: true, requestInProgress: true }, orgId),
    api: {
      operation: 'helpdesk-question-index',
      params: { orgId, userId },
      ok: ['helpdesk/rx-question-index', orgId, 'api'],
      fail: ['helpdesk/question-index-error', orgId],
    },
  }
})

onEvent('helpdesk/rx-question-index', ({ state, now, newId }, orgId, origin, reply) => {
  const before = getHelpdesk(state, orgId)
  const isFromService = origin === 'api'
  // All orgs share the one file, so the copy may be that of another org.
  const entries = reply['helpdesk-questions'].filter(
    (entry) => isFromService || entry['helpdesk-source'].org_id === orgId,
  )
  const received = buildQuestionIndex(entries)
  const writesBack = isFromService && !isEmpty(received)
  const asksService = !isFromService && (isEmpty(before.questions) || isStale(before, now))
  const isConfirmed = !isEmpty(received) && isEqual(before.questions, received)

  const stored = withHelpdesk(
    state,
    {
      questions: isConfirmed ? before.questions : { ...before.questions, ...received },
      ...((isFromService || isConfirmed) && { fetchedAt: now }),
      indexFailed: false,
      reloadingIndex: false,
      fileIoInProgress: writesBack,
      requestInProgress: !isFromService && before.requestInProgress,
    },
    orgId,
  )
  const isAwaited =
    isEmpty(before.questions) && orgId === state.selectedOrgId && isTopView(state, 'helpdesk/index-view')
  return [
    { state: isAwaited ? rebuildViewStack(stored, newId) : stored },
    writesBack && { saveInFileCache: { fileName, data: reply, finished: ['helpdesk/cache-io-finished', orgId] } },
    asksService && { dispatch: ['helpdesk/fetch-question-index', orgId] },
  ]
})

onEvent('helpdesk/question-index-error', ({ state }, orgId) => {
  const indexFailed = isEmpty(getHelpdesk(state, orgId).questions)
  return [
    { state: withHelpdesk(state, { indexFailed, reloadingIndex: false, requestInProgress: false }, orgId) },
    !indexFailed && {
      dispatch: ['warn', { level: 'warning', message: 'Could not fetch Help content. Using cached version.' }],
    },
  ]
})

onEvent('helpdesk/cache-io-finished', ({ state }, orgId) => ({
  state: withHelpdesk(state, { fileIoInProgress: false }, orgId),
}))
