// The steps of a bulk action: choosing it, its file and options, and a last look before it is applied.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { RadioButton } from '../../ui/fields/CheckBox'
import { SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { EditorHeader } from '../../widgets/frames/EditorHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { ActionOptions } from './ActionOptions'
import { bulkActions, type CurrentAction, getStep, importOptions, isStepValid } from './bulkActions'

const steps = {
  'select-action': { title: 'Select Action', Body: ActionChoice },
  'action-details': { title: 'Action Options', Body: ActionOptions },
  preview: { title: 'Preview', Body: ActionPreview },
}

export function BulkActionPage() {
  const current = useSubscription('admin-console/current-action')
  const viewStack = useSubscription('view-stack')
  if (!current) return null
  const step = getStep(current, viewStack)
  const { title, Body } = steps[step]
  const [isFirst, isLast] = [step === 'select-action', step === 'preview']
  const header = (
    <EditorHeader
      title={title}
      cancelLabel={isFirst ? 'Cancel' : 'Back'}
      saveLabel={isLast ? 'Apply' : 'Next'}
      canSave={isStepValid(current, step)}
      cancel={[isFirst ? 'admin-console/reset-current-action' : 'pop-view']}
      onSave={() => dispatch(isLast ? 'admin-console/submit-action' : 'admin-console/edit-action-next')}
    />
  )
  return (
    <SlideNavPage header={header}>
      <section className={isLast ? 'wide' : undefined}>
        <Body current={current} />
      </section>
    </SlideNavPage>
  )
}

function ActionChoice({ current }: { current: CurrentAction }) {
  return (
    <SettingsGroup title="here's what you can do: ">
      {bulkActions.map(({ action, label }) => (
        <RadioButton
          key={action}
          name="action"
          label={label}
          checked={action === current.action}
          onChange={() => dispatch('admin-console/set-action', action)}
        />
      ))}
    </SettingsGroup>
  )
}

function ActionPreview({ current }: { current: CurrentAction }) {
  const ticked = importOptions.filter(({ key }) => current.action === 'import-org-users-from-csv' && current[key])
  return (
    <SettingsGroup title={bulkActions.find(({ action }) => action === current.action)?.label ?? ''}>
      {current.upload && <p dir="auto">{current.upload.name}</p>}
      {ticked.map(({ key, label }) => (
        <SettingsRow key={key} icon="warning" label={label}>
          <strong>Yes</strong>
        </SettingsRow>
      ))}
      <p>
        Tap or click <strong>APPLY</strong> to execute the action.
      </p>
    </SettingsGroup>
  )
}
