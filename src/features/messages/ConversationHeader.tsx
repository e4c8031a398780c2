// The bar at the top of a conversation: the way back, the conversation's name, and the controls of other features.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import type { Uuid } from '../../model/schema'
import { headerControls, ScreenPart } from '../../widgets/conversation/ScreenPart'
import { BackLink, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { Markup } from '../../widgets/markup/Markup'
import { UploadedImage } from '../../widgets/media/UploadedImage'
import { NameAndUsername } from '../../widgets/people/DisplayName'
import type { Place } from './storedMessages'

const tinyPictureWidth = 24

export function ConversationHeader(place: Place) {
  const { orgId, conversationId } = place
  const unreadElsewhere = useSubscription('org-other-conv-notifications', conversationId)
  const close = () => dispatch('conversations/close-conversation', orgId, conversationId)
  return (
    <TitleNavHeader
      back={<BackLink count={unreadElsewhere} onTap={close} />}
      title={
        <span className="conversation-name">
          <Name id={conversationId} />
        </span>
      }
      control={headerControls.map((name) => <ScreenPart key={name} name={name} {...place} />)}
    />
  )
}

function Name({ id }: { id: Uuid }) {
  const conversation = useSubscription('org-conversation', id)
  const picture = useSubscription('conversations/org-conversation-title-media-picture', id)
  if (!conversation) return <span className="visually-hidden">Conversation</span>
  const { type, name, media_ref: media } = conversation
  if (type === 'private') return <PrivateName id={id} />
  if (!name?.trim() && media?.length) return media.map((one) => <MediaIcon key={one.path} media={one} />)
  return (
    <>
      {picture && <TinyPicture path={picture.path} alt="" />}
      <Markup text={name} clickable={false} lineBreaks={false} />
    </>
  )
}

function PrivateName({ id }: { id: Uuid }) {
  const peerId = useSubscription('conversations/peer-id', id)
  if (peerId === null) return 'Notes To Myself'
  return peerId && <NameAndUsername userId={peerId} />
}

function MediaIcon({ media: { type, path } }: { media: MediaRef }) {
  if (type === 'image') return <TinyPicture path={path} alt="Picture" />
  return type === 'video' ? '🎞' : '📃'
}

function TinyPicture({ path, alt }: { path: string; alt: string }) {
  return (
    <span className="tiny-picture">
      <UploadedImage path={path} width={tinyPictureWidth} alt={alt} fallback={null} />
    </span>
  )
}
