// The form in which a question's parameters are filled in.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getVisibleParameters } from '../../model/helpdesk/parameters'
import { getQuestionId } from '../../model/helpdesk/questionIndex'
import { toLabel } from '../../model/text/display'
import { Button } from '../../ui/Button'
import { EmptyState } from '../../ui/EmptyState'
import { NavButton } from '../../widgets/frames/NavHeader'
import { HelpdeskFrame } from './HelpdeskFrame'
import { ParameterField } from './ParameterField'

export function FormPage() {
  const question = useSubscription('helpdesk/question-details')
  const isComplete = useSubscription('helpdesk/all-params-provided?')
  const submit = () => question && dispatch('helpdesk/show-answer', getQuestionId(question))
  const next = (
    <NavButton disabled={!isComplete} onTap={submit}>
      NEXT
    </NavButton>
  )
  return (
    <HelpdeskFrame control={next}>
      {question ? (
        <section className="fields helpdesk-form">
          <h2>{toLabel(question.name)}</h2>
          {getVisibleParameters(question).map((parameter) => (
            <ParameterField key={parameter.parameter_id} parameter={parameter} />
          ))}
          <Button look="filled" isWide disabled={!isComplete} onTap={submit}>
            Submit
          </Button>
          <p className="field-hint">* Indicates required field</p>
        </section>
      ) : (
        <section>
          <EmptyState icon="help_outline">This question is no longer offered.</EmptyState>
        </section>
      )}
    </HelpdeskFrame>
  )
}
