// The intersection that is being edited, in words, above the list of groups.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Group } from '../../model/groups/group'
import { toLabel } from '../../model/text/display'
import { Button, IconButton } from '../../ui/Button'
import { classNames } from '../../ui/classNames'

export function IntersectionBar() {
  const description = useSubscription('directory/intersection-description')
  const hasChanges = useSubscription('directory/intersection-has-changes?')
  return (
    <div className="intersection-bar">
      <h2>Addressees Filter</h2>
      {hasChanges && (
        <Button look="text" onTap={() => dispatch('directory/cancel-edit-intersection')}>
          Discard Changes
        </Button>
      )}
      <p aria-live="polite">
        {description.map((piece) => (typeof piece === 'string' ? piece : <Operand key={piece.id} group={piece} />))}
      </p>
    </div>
  )
}

function Operand({ group: { id, name } }: { group: Group }) {
  const { isAddressable, canRemove } = useSubscription('directory/intersection-standing', id)
  return (
    <span className={classNames('recipient', isAddressable && 'addressable', !canRemove && 'non-removeable')}>
      <span className="name">{toLabel(name)}</span>
      {canRemove && (
        <IconButton
          icon="cancel"
          label={`Remove ${name}`}
          onTap={() => dispatch('directory/remove-group-from-intersection', id)}
        />
      )}
    </span>
  )
}
