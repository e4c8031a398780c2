// The strip above the list that shows who has been chosen so far.
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { CompactGroupIntersection } from '../../model/groups/intersection'
import type { Recipient } from '../../model/groups/recipient'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { IconButton } from '../../ui/Button'
import { ManyRows } from '../../ui/ManyRows'
import { Picture, ProfilePicture } from '../../widgets/media/Picture'
import { GroupPicture } from '../../widgets/people/GroupPicture'
import { fetchRecipients } from '../../widgets/people/RecipientRow'

export function SelectedRecipients() {
  const selection = useSubscription('directory/selection')
  if (!selection?.multiSelect) return null
  return (
    <div id="selected-recipients">
      {selection.recipients.length > 0 ? (
        <Strip recipients={selection.recipients} canIntersect={selection.canIntersectGroups} />
      ) : (
        <div className="no-recipients">
          <Picture path={null} icon="help_outline" />
          <p>
            <b>You've not added anybody to this conversation yet</b> Pick from those below or use the search above
          </p>
        </div>
      )}
    </div>
  )
}

function Strip({ recipients, canIntersect }: { recipients: Recipient[]; canIntersect: boolean }) {
  const strip = useRef<HTMLUListElement>(null)
  const shownCount = useRef(recipients.length)

  useLayoutEffect(() => {
    if (recipients.length > shownCount.current) strip.current?.scrollTo({ left: strip.current.scrollWidth })
    shownCount.current = recipients.length
  }, [recipients.length])

  return (
    <ul ref={strip} className="scrolls-horizontally" aria-label="Chosen recipients">
      <ManyRows items={recipients} onDraw={fetchRecipients}>
        {([kind, value]) => {
          if (kind === 'user') return <ChosenPerson key={value} userId={value} />
          if (kind === 'group') return <ChosenGroup key={value} groupId={value} canIntersect={canIntersect} />
          return <ChosenIntersection key={String(value)} intersection={value} />
        }}
      </ManyRows>
    </ul>
  )
}

function ChosenPerson({ userId }: { userId: Uuid }) {
  const user = useSubscription('org-user', userId)
  return (
    <Chip
      recipient={['user', userId]}
      name={user && findDisplayName(user)}
      picture={<ProfilePicture userId={userId} />}
    />
  )
}

function ChosenGroup({ groupId, canIntersect }: { groupId: Uuid; canIntersect: boolean }) {
  const name = useSubscription('org-group-name', groupId)
  return (
    <Chip
      recipient={['group', groupId]}
      name={name}
      picture={<GroupPicture groupId={groupId} />}
      canFilter={canIntersect}
    />
  )
}

function ChosenIntersection({ intersection }: { intersection: CompactGroupIntersection }) {
  const name = useSubscription('people/intersection-name', intersection)
  return (
    <Chip
      recipient={['intersection', intersection]}
      name={name}
      picture={<Picture path={null} icon="group" isGroup />}
      canFilter
    />
  )
}

interface ChipProps {
  recipient: Recipient
  name: string | undefined
  picture: ReactNode
  canFilter?: boolean
}

function Chip({ recipient, name = '', picture, canFilter }: ChipProps) {
  return (
    <li className="recipient">
      {picture}
      <span className="name" translate={recipient[0] === 'user' ? 'no' : undefined}>
        {name}
      </span>
      {canFilter && (
        <IconButton
          icon="join_inner"
          label={`Filter ${name}`}
          onTap={() => dispatch('directory/edit-intersection', recipient[1])}
        />
      )}
      <IconButton
        icon="cancel"
        label={`Remove ${name}`}
        onTap={() => dispatch('directory/remove-from-selection', recipient)}
      />
    </li>
  )
}
