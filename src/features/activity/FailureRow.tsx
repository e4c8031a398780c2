// The entry for a message or a conversation that did not reach the service.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { NotificationFailure } from '../../state/org/activity'
import { Badge } from '../../ui/Badge'
import { classNames } from '../../ui/classNames'
import { SwipeRow } from '../../ui/gestures/SwipeRow'
import { Icon } from '../../ui/Icon'
import { Row } from '../../ui/Row'
import { Markup } from '../../widgets/markup/Markup'
import { ProfilePicture } from '../../widgets/media/Picture'
import { DisplayName } from '../../widgets/people/DisplayName'

/**
 * What failed to be sent was the signed-in user's own, so the picture and the name come from the
 * session and not from the failure.
 */
export function FailureRow({ failure }: { failure: NotificationFailure }) {
  const orgId = useSubscription('selected-org-id')
  const userId = useSubscription('auth-user-id')
  // This stands after the hooks, which must run at each render. Below it both ids are known to be
  // strings, as the events and the picture need.
  if (!orgId || !userId) return null

  const { notification_timeuuid: id, read, details } = failure
  // Tag and details come from one tuple, so testing the tag also tells TypeScript which fields
  // `about` has: `message_body` for a message, `conversation_name` otherwise.
  const [tag, about] = details
  const isMessage = tag === 'message'
  // Marking a failure changes the local state without a request. Hence this row, unlike that of an
  // entry, has no look for waiting.
  const onTap = () => dispatch(`notifications/mark-send-failure-as-${read ? 'unread' : 'read'}`, orgId, id)
  // Mark is the one action here, with no mute beside it. The warning icon stays after the failure
  // is read; just the dot goes.
  return (
    <SwipeRow
      id={id}
      className={classNames('activity-failure', read && 'read')}
      actions={[
        read ? { label: 'Mark as Unread', icon: 'lens', onTap } : { label: 'Mark as Read', icon: 'done', onTap },
      ]}
    >
      <Row
        picture={<ProfilePicture userId={userId} />}
        title={<DisplayName userId={userId} />}
        time={failure.notification_time}
        text={
          <i>
            <Markup
              text={isMessage ? about.message_body : about.conversation_name}
              clickable={false}
              lineBreaks={false}
            />
          </i>
        }
        status={
          <>
            {!read && <Badge count={1} isDot />}
            <Icon name="warning" className="warning-mark" />
          </>
        }
        onTap={() => dispatch('notifications/open-failure', orgId, failure)}
      >
        <span className="row-text warning">{isMessage ? 'Message not sent' : 'Conversation not saved'}</span>
      </Row>
    </SwipeRow>
  )
}
