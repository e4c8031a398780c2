// The two steps of a shift swap: where the shift is, then its role and times.
import { useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import type { Draft } from '../../state/org/conversationDraft'
import { IconButton } from '../../ui/Button'
import { EmptyList } from '../../ui/EmptyState'
import { SearchField } from '../../ui/fields/SearchField'
import { Select } from '../../ui/fields/Select'
import { ShiftTimeFields } from '../../ui/fields/ShiftTimeFields'
import { SettingsGroup } from '../../ui/SettingsRow'
import { useClock } from '../../ui/useClock'
import { EditorHeader } from '../../widgets/frames/EditorHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { GroupRow } from '../../widgets/people/GroupRow'
import { isTooSoon } from './draft'
import { LastStep, moveOn } from './LastStep'

const change = (fields: Partial<Draft['shiftSwapConversation']>) =>
  dispatch('conversations/assoc-edit-shift-swap-conversation', fields)

const search = (text: string) => dispatch('step-by-step/find-locations', text)

function chooseLocation(groupId: Uuid) {
  change({ group_id: groupId })
  moveOn()
}

function removeLocation() {
  change({ group_id: null })
  search('')
}

export function LocationStep() {
  const groupId = useSubscription('conversations/edit-conversation-view').shiftSwapConversation.group_id
  const remove = <IconButton icon="cancel" label="Remove" onTap={removeLocation} />
  return (
    <SlideNavPage
      header={
        <EditorHeader
          title="Shift location"
          cancelLabel="Back"
          saveLabel="Next"
          canSave={groupId !== null}
          onSave={moveOn}
        />
      }
    >
      <section>
        <SettingsGroup title="Where is your shift?">
          {groupId ? (
            <ul className="list-group">
              <GroupRow groupId={groupId} onTap={null} action={remove} />
            </ul>
          ) : (
            <LocationSearch />
          )}
        </SettingsGroup>
      </section>
    </SlideNavPage>
  )
}

function LocationSearch() {
  const { shiftSwapGroupQuery: found, hasLocationSearchFailed: hasFailed } = useSubscription(
    'conversations/edit-conversation-view',
  )
  const field = useRef<HTMLInputElement>(null)
  const retry = () => search(field.current?.value ?? '')
  return (
    <>
      <SearchField placeholder="Filter locations..." element={field} onChange={search} />
      <EmptyList status={hasFailed ? 'failed' : found ? 'loaded' : 'loading'} onRetry={retry}>
        {found?.length === 0 && 'No locations found'}
      </EmptyList>
      {!hasFailed && (
        <ul className="list-group">
          {found?.map(
            ({ id }) => id && <GroupRow key={id} groupId={id} action={null} onTap={() => chooseLocation(id)} />,
          )}
        </ul>
      )}
    </>
  )
}

export function ShiftStep() {
  const shift = useSubscription('conversations/edit-conversation-view').shiftSwapConversation
  const ownRoles = useSubscription('auth-user-function-groups')
  const role = useSubscription('org-group', shift.function_id)
  const now = useClock('minute')
  // An admin who edits somebody else's request need not have its role.
  const roles = role && !ownRoles.some(({ id }) => id === role.id) ? [role, ...ownRoles] : ownRoles
  return (
    <LastStep title="Shift details">
      <h2>Enter shift details</h2>
      <Select
        label="Role"
        options={roles.map(({ id, name }) => ({ value: id, label: toLabel(name) ?? '' }))}
        value={shift.function_id}
        // After a restart, the draft names a role whose record is still to come.
        error={roles.length === 0 && !shift.function_id && 'You have no role for which a swap can be requested.'}
        onChange={(id) => change({ function_id: id })}
      />
      <ShiftTimeFields
        initial={{ start: shift.shift_time, end: shift.end_time }}
        onChange={({ start, end }) => change({ shift_time: start, end_time: end })}
      />
      {shift.shift_time && isTooSoon(shift.shift_time, now) && (
        <p className="field-error" role="alert">
          The shift must start more than two hours from now.
        </p>
      )}
      <p className="field-hint">All Shift Swap requests are public and can be seen by any user.</p>
    </LastStep>
  )
}
