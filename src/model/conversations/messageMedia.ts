// All that is attached to a message: its media references, and the picture and video addresses of older messages.
import { log } from '../../core/log'
import { type MediaRef, mediaSourceKey, parseMediaRef } from './mediaRef'

interface WithMedia {
  /** EDN texts in a message, records in a quote or a draft. */
  media_ref?: readonly (string | MediaRef)[] | null | undefined
  message_pic_url?: string | null | undefined
  message_video_url?: string | null | undefined
}

/** Rows ask again at every render. A message is never changed in place, so its answer stays true. */
const refsByMessage = new WeakMap<WithMedia, MediaRef[]>()

/** Each reference once, in the message's order. */
export function getMessageMediaRefs(message: WithMedia): MediaRef[] {
  const refs = refsByMessage.get(message) ?? readRefs(message)
  refsByMessage.set(message, refs)
  return refs
}

function readRefs({ media_ref, message_pic_url, message_video_url }: WithMedia): MediaRef[] {
  const refs = (media_ref ?? []).flatMap((ref) => (typeof ref === 'string' ? parseOrSkip(ref) : ref))
  if (message_pic_url) refs.push({ type: 'image', path: message_pic_url })
  if (message_video_url) refs.push({ type: 'video', path: message_video_url })
  const seen = new Set<string>()
  return refs.filter((ref) => {
    const key = `${ref.type} ${ref[mediaSourceKey]} ${ref.path}`
    return !seen.has(key) && seen.add(key)
  })
}

function parseOrSkip(text: string): MediaRef[] {
  try {
    return [parseMediaRef(text)]
  } catch (error) {
    log.warn('Unreadable media reference', error)
    return []
  }
}
