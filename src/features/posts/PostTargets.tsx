// The timelines that a post goes to. They are chosen for a new post, and fixed from then on.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { hasEqual } from '../../core/values'
import type { TimelineReference } from '../../model/feeds/timeline'
import type { Uuid } from '../../model/schema'
import type { Draft } from '../../state/org/conversationDraft'
import { IconButton } from '../../ui/Button'
import { SettingsGroup } from '../../ui/SettingsRow'
import { GroupRow } from '../../widgets/people/GroupRow'
import { OrgRow } from '../../widgets/people/OrgRow'
import { PersonRow } from '../../widgets/people/PersonRow'
import type { RowOptions } from '../../widgets/people/RowParts'

export function PostTargets({ orgId, draft }: { orgId: Uuid; draft: Draft }) {
  const { update, readOnly, inflight, selectedTimelines } = draft
  const targets = useSubscription('posts/edit-conv-timeline-refs')
  return (
    <SettingsGroup title={readOnly ? 'Posted To' : 'Recipients'}>
      <ul className="list-group">
        {targets.map((target) => (
          <TargetRow
            key={target.type === 'org' ? orgId : target.id}
            orgId={orgId}
            target={target}
            {...(!update && getChoice(target, hasEqual(selectedTimelines, target)))}
            {...((update || inflight) && fixedRow)}
          />
        ))}
      </ul>
      {!update && targets.length === 0 && <p className="empty-state">There is no timeline that you may post to.</p>}
    </SettingsGroup>
  )
}

const fixedRow: RowOptions = { onTap: null, action: null }

function getChoice(target: TimelineReference, isSelected: boolean): RowOptions {
  const toggle = () => dispatch(isSelected ? 'posts/remove-addressed-timeline' : 'posts/add-addressed-timeline', target)
  const button = isSelected ? { icon: 'cancel', label: 'Remove' } : { icon: 'add_circle', label: 'Add' }
  return { isMarked: isSelected, onTap: toggle, action: <IconButton {...button} onTap={toggle} /> }
}

function TargetRow({ orgId, target, ...options }: { orgId: Uuid; target: TimelineReference } & RowOptions) {
  if (target.type === 'org') return <OrgRow orgId={orgId} text="Company wide news" {...options} />
  if (target.type === 'group') return <GroupRow groupId={target.id} {...options} />
  return <PersonRow userId={target.id} {...options} />
}
