// The answer to a question, in the form that its template names.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getQuestionId } from '../../model/helpdesk/questionIndex'
import type { Answer } from '../../model/helpdesk/questions'
import { toLabel } from '../../model/text/display'
import { EmptyState } from '../../ui/EmptyState'
import { ForeignFrame } from '../../ui/ForeignFrame'
import { Loading } from '../../ui/Spinner'
import { PlainText } from '../../widgets/markup/PlainText'
import { HelpdeskFrame } from './HelpdeskFrame'
import { HtmlAnswer } from './HtmlAnswer'
import { failureText } from './helpdesk'

const ticketText = 'Your ticket has been logged. Updates to your ticket can been found in your Tolks.'

export function AnswerPage() {
  const { answer, asked } = useSubscription('helpdesk/view')
  const question = useSubscription('helpdesk/question-details')
  const retry = question && (() => dispatch('helpdesk/show-answer', getQuestionId(question)))
  return (
    <HelpdeskFrame>
      <section className="helpdesk">
        {!answer && !asked ? (
          <EmptyState icon="error_outline" onRetry={retry}>
            <p role="alert">{failureText}</p>
          </EmptyState>
        ) : (
          <>
            <h2 className="helpdesk-heading">{toLabel(question?.name ?? answer?.name)}</h2>
            {answer ? <AnswerContent answer={answer} /> : <Loading label="Loading..." />}
          </>
        )}
      </section>
    </HelpdeskFrame>
  )
}

function AnswerContent({ answer: { template, text } }: { answer: Answer }) {
  if (template === 'html') return <HtmlAnswer html={text ?? ''} />
  if (template === 'iframe') return <ForeignFrame address={text ?? ''} title="Answer" />
  return (
    <p className="helpdesk-answer plain-lines">
      <PlainText text={template ? (text ?? '') : ticketText} />
    </p>
  )
}
