// The name of a conversation in the bar at the top of its pages, with its picture.
import { useSubscription } from '../../core/useSubscription'
import type { MediaRef } from '../../model/conversations/mediaRef'
import { getShiftSwapConversationName, getShownState } from '../../model/conversations/shiftSwap'
import type { Uuid } from '../../model/schema'
import { useClock } from '../../ui/useClock'
import { Markup } from '../markup/Markup'
import { UploadedImage } from '../media/UploadedImage'
import { NameAndUsername } from '../people/DisplayName'
import './headerName.css'

const tinyPictureWidth = 24

export function HeaderName({ id }: { id: Uuid }) {
  return (
    <span className="conversation-name">
      <Name id={id} />
    </span>
  )
}

function Name({ id }: { id: Uuid }) {
  const conversation = useSubscription('org-conversation', id)
  const picture = useSubscription('conversations/org-conversation-title-media-picture', id)
  const { type, name, media_ref: media } = conversation ?? {}
  if (type === 'private') return <PrivateName id={id} />
  if (!name?.trim() && media?.length) return media.map((one) => <MediaIcon key={one.path} media={one} />)
  if (!name?.trim() && type === 'shiftswap') return <SwapName id={id} />
  return (
    <>
      {picture && <TinyPicture path={picture.path} alt="" />}
      <Markup text={name} clickable={false} lineBreaks={false} />
      {!name?.trim() && <span className={conversation ? undefined : 'visually-hidden'}>Conversation</span>}
    </>
  )
}

/** As its row in the list says it. */
function SwapName({ id }: { id: Uuid }) {
  const swap = useSubscription('conversations/org-shift-swap-conversation', id)
  const role = useSubscription('org-group', swap?.function_id)
  const location = useSubscription('org-group', swap?.group_id)
  const now = useClock('minute')
  return swap && getShiftSwapConversationName(getShownState(swap, now), role, location)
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
