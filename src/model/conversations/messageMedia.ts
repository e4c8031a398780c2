// All that is attached to a message: its media references, and the picture and video addresses of older messages.
import { log } from '../../core/log'
import { toSet } from '../../core/values'
import { type MediaRef, parseMediaRef } from './mediaRef'

interface WithMedia {
  /** EDN texts in a message, records in a quote or a draft. */
  media_ref?: readonly (string | MediaRef)[] | null | undefined
  message_pic_url?: string | null | undefined
  message_video_url?: string | null | undefined
}

/** Each reference once, in the message's order. */
export function getMessageMediaRefs({ media_ref, message_pic_url, message_video_url }: WithMedia): MediaRef[] {
  const refs = (media_ref ?? []).flatMap((ref) => (typeof ref === 'string' ? parseOrSkip(ref) : ref))
  if (message_pic_url) refs.push({ type: 'image', path: message_pic_url })
  if (message_video_url) refs.push({ type: 'video', path: message_video_url })
  return [...toSet(refs)]
}

function parseOrSkip(text: string): MediaRef[] {
  try {
    return [parseMediaRef(text)]
  } catch (error) {
    log.warn('Unreadable media reference', text, error)
    return []
  }
}
