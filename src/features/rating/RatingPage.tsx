// Takes the app's place until the user gives a score or skips.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Button } from '../../ui/Button'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { StatusPage } from '../../widgets/frames/PageFrame'
import './rating.css'

const scores = [1, 2, 3, 4, 5]
const labels: Record<number, string> = { 1: 'Not a chance', 5: 'Tolksolutely' }

export function RatingPage() {
  const orgId = useSubscription('selected-org-id')
  const question = useSubscription('nps-prompt/nps-prompt-text')
  const selected = useSubscription('nps-prompt/selected-score')
  if (orgId === null) return null
  return (
    <StatusPage className="c-nps-prompt">
      <Icon name="favorite" />
      <h1 tabIndex={-1}>{question}</h1>
      <ol>
        {scores.map((score) => (
          <li key={score}>
            <button
              type="button"
              className={classNames(
                'c-nps-rtng',
                score === selected && 'c-nps-rtng--selected',
                score < (selected ?? 0) && 'c-nps-rtng--exceeded',
              )}
              aria-pressed={score === selected}
              onClick={() => dispatch('nps-prompt/set-selected-score', orgId, score === selected ? null : score)}
            >
              <b>{score}</b> {labels[score] && <small>{labels[score]}</small>}
            </button>
          </li>
        ))}
      </ol>
      <div className="c-nps-submit">
        {selected !== null && (
          <Button look="filled" isWide onTap={() => dispatch('nps-prompt/submit-nps-score', orgId, selected)}>
            Submit
          </Button>
        )}
      </div>
      <Button look="text" onTap={() => dispatch('nps-prompt/skip-nps-prompt', orgId)}>
        Skip <Icon name="chevron_right" />
      </Button>
    </StatusPage>
  )
}
