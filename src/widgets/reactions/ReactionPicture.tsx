// The picture of one reaction. It is an icon of the app's own font, because not every device has a font with emoji.
import type { ReactionTag } from '../../model/conversations/reaction'
import { Icon } from '../../ui/Icon'

const pictures: Partial<Record<string, { name: string; label: string }>> = {
  like: { name: 'favorite', label: 'Like' },
  laugh: { name: 'sentiment_very_satisfied', label: 'Laugh' },
  surprise: { name: 'priority_high', label: 'Surprised' },
  clap: { name: 'sign_language', label: 'Applause' },
  sad: { name: 'sentiment_dissatisfied', label: 'Sad' },
  'thumb-up': { name: 'thumb_up', label: 'Thumb up' },
  'thumb-down': { name: 'thumb_down', label: 'Thumb down' },
} satisfies Record<ReactionTag, unknown>

/** A tag that this client does not know shows nothing. */
export function ReactionPicture({ tag }: { tag: string }) {
  const picture = pictures[tag]
  return picture ? <Icon {...picture} /> : null
}
