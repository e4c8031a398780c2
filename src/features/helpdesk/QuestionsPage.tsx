// The lists of the helpdesk: its sources, and the questions at one place of a source's tree.
import type { ReactNode } from 'react'
import { type AppEvent, dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getVisibleParameters } from '../../model/helpdesk/parameters'
import { getQuestionId } from '../../model/helpdesk/questionIndex'
import type { Question } from '../../model/helpdesk/questions'
import { toLabel } from '../../model/text/display'
import { Button } from '../../ui/Button'
import { EmptyState } from '../../ui/EmptyState'
import { ListItem } from '../../ui/Row'
import { PageHeading, SettingsRow } from '../../ui/SettingsRow'
import { Loading } from '../../ui/Spinner'
import { TopNavPage } from '../../widgets/frames/PageFrame'
import { HelpdeskFrame } from './HelpdeskFrame'

export function IndexPage() {
  return (
    <TopNavPage title={null}>
      <Content>
        <PageHeading>Helpdesk</PageHeading>
      </Content>
    </TopNavPage>
  )
}

export function QuestionsPage() {
  return (
    <HelpdeskFrame>
      <Content />
    </HelpdeskFrame>
  )
}

function Content({ children }: { children?: ReactNode }) {
  const { path } = useSubscription('helpdesk/view')
  return (
    <section className="helpdesk">
      {children}
      {path.length === 0 ? <Sources /> : <Questions />}
    </section>
  )
}

function Sources() {
  const sources = useSubscription('helpdesk/sources')
  if (sources.length === 0) return <NoIndex />
  return (
    <ul className="list-group">
      {sources.map(({ tag }) => (
        <ListItem key={tag} id={tag}>
          <SettingsRow label={toLabel(tag)} onTap={() => dispatch('helpdesk/choose-source', tag)} />
        </ListItem>
      ))}
    </ul>
  )
}

function NoIndex() {
  const { reloadingIndex, indexFailed } = useSubscription('helpdesk/view')
  if (reloadingIndex) return <Loading label="Loading..." />
  return (
    <EmptyState icon="info">
      {indexFailed ? <p role="alert">We couldn't fetch the index</p> : <p>No questions</p>}
      <Button icon="refresh" onTap={() => dispatch('helpdesk/show-cached-index')}>
        Reload
      </Button>
    </EmptyState>
  )
}

function Questions() {
  const trail = useSubscription('helpdesk/questions-trail')
  const questions = useSubscription('helpdesk/questions')
  return (
    <>
      {trail.length > 0 && (
        <ol className="helpdesk-trail" aria-label="You are here">
          {trail.map((node) => (
            <li key={getQuestionId(node)} dir="auto">
              {toLabel(node.name)}
            </li>
          ))}
        </ol>
      )}
      <h2 className="helpdesk-heading">Select a question:</h2>
      {questions.length === 0 && <EmptyState>No questions</EmptyState>}
      <ul className="list-group">
        {questions.map(({ question, isDeadEnd }) => (
          <ListItem key={getQuestionId(question)} id={getQuestionId(question)} className={isDeadEnd ? 'dead-end' : ''}>
            <SettingsRow
              label={toLabel(question.name)}
              onTap={isDeadEnd ? undefined : () => dispatch(...getOpening(question))}
            />
          </ListItem>
        ))}
      </ul>
    </>
  )
}

function getOpening(question: Question): AppEvent {
  const id = getQuestionId(question)
  if (question.action === 'node') return ['helpdesk/choose-question', id]
  return getVisibleParameters(question).length > 0
    ? ['helpdesk/show-question-details', id]
    : ['helpdesk/show-answer', id]
}
