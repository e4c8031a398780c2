// One entry of the service's activity list.
import { Fragment, type ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { OrgUserActivityEntry } from '../../model/notifications/activity'
import { Badge } from '../../ui/Badge'
import { classNames } from '../../ui/classNames'
import { findTypeColourClass } from '../../ui/colours'
import { type SwipeAction, SwipeRow } from '../../ui/gestures/SwipeRow'
import { Icon } from '../../ui/Icon'
import { Row } from '../../ui/Row'
import { SwapName } from '../../widgets/conversation/SwapName'
import { Markup } from '../../widgets/markup/Markup'
import { ProfilePicture } from '../../widgets/media/Picture'
import { DisplayName } from '../../widgets/people/DisplayName'
import { ReactionPicture } from '../../widgets/reactions/ReactionPicture'
import { describeActivity, type Phrase } from './wording'

/**
 * The row holds no state of its own. A swipe or tap dispatches an event, and the look changes when
 * the store hands down a changed entry.
 */
export function EntryRow({ entry }: { entry: OrgUserActivityEntry }) {
  const { read, muted, details } = entry
  const [tag, { author_id: authorId, conversation_type: type }] = details
  const viewerId = useSubscription('auth-user-id')
  // Requests to mark or mute one entry are sent as being about its notification id. Asking for the
  // same id makes this row pulse while such a request is under way, and not its neighbours.
  const isAwaited = useSubscription('awaited?', entry.notification_timeuuid)
  // Muting is offered for the tag 'message' alone. An entry with another tag, such as 'reaction',
  // gets just the mark action.
  return (
    <SwipeRow
      id={entry.notification_timeuuid}
      className={classNames(
        `activity-${tag}`,
        findTypeColourClass(type),
        read && 'read',
        muted && 'muted',
        isAwaited && 'pulse',
      )}
      actions={tag === 'message' ? [getMarkAction(entry), getMuteAction(entry)] : [getMarkAction(entry)]}
    >
      <Row
        picture={<ProfilePicture userId={authorId} />}
        title={<DisplayName userId={authorId} />}
        time={entry.notification_time}
        text={describeActivity(details, viewerId).map(renderSpaced)}
        status={
          <>
            {!read && <Badge count={1} isDot />}
            {muted && <Icon name="notifications_off" label="muted" />}
          </>
        }
        onTap={() => dispatch('notifications/open-entry', entry)}
      />
    </SwipeRow>
  )
}

/**
 * Event and label both follow from `read`, so they must change together. An unread entry offers
 * "Clear" and dispatches the event ending in "as-read"; the row stays in the list.
 */
function getMarkAction({ read, org_id: orgId, notification_timeuuid: id }: OrgUserActivityEntry): SwipeAction {
  const onTap = () => dispatch(`notifications/mark-user-notification-as-${read ? 'unread' : 'read'}`, orgId, id)
  return read ? { label: 'Mark as Unread', icon: 'lens', onTap } : { label: 'Clear', icon: 'done', onTap }
}

/**
 * The action is the opposite of the present state: a muted entry offers "Alert" and dispatches the
 * unmute event.
 */
function getMuteAction({ muted, org_id: orgId, notification_timeuuid: id }: OrgUserActivityEntry): SwipeAction {
  const onTap = () => dispatch(`notifications/${muted ? 'unmute' : 'mute'}-user-notification`, orgId, id)
  return muted
    ? { label: 'Alert', icon: 'notifications_active', onTap }
    : { label: 'Mute', icon: 'notifications_off', onTap }
}

/**
 * The space after the phrase keeps it apart from the next one, as the phrases carry none
 * themselves. They have no id either, so their position in the sentence is the key.
 */
function renderSpaced(phrase: Phrase, position: number): ReactNode {
  return <Fragment key={position}>{renderPhrase(phrase)} </Fragment>
}

/**
 * Strings must be dealt with first, because `in` throws on a primitive value. The checks after
 * that tell the kinds of object apart by the one key that each has.
 */
function renderPhrase(phrase: Phrase): ReactNode {
  if (typeof phrase === 'string') return phrase
  if ('camera' in phrase) return <Icon name="photo_camera" label="picture" />
  if ('reaction' in phrase) return <ReactionPicture tag={phrase.reaction} />
  if ('swap' in phrase) {
    return (
      <b dir="auto">
        <SwapName {...phrase.swap} />
      </b>
    )
  }
  // What is left holds either a name, shown in bold, or a body. With dir="auto" each quote finds
  // its own direction, so a right-to-left name does not upset the order of the words round it.
  const isName = 'name' in phrase
  const Quote = isName ? 'b' : 'span'
  return (
    <Quote dir="auto">
      <Markup text={isName ? phrase.name : phrase.body} clickable={false} lineBreaks={false} />
    </Quote>
  )
}
