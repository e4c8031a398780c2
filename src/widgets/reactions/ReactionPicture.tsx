// The picture of one reaction.
import type { ReactionTag } from '../../model/conversations/reaction'

const pictures: Partial<Record<string, { glyph: string; name: string }>> = {
  like: { glyph: '❤️', name: 'Like' },
  laugh: { glyph: '😄', name: 'Laugh' },
  surprise: { glyph: '😮', name: 'Surprised' },
  clap: { glyph: '👏', name: 'Applause' },
  sad: { glyph: '😢', name: 'Sad' },
  'thumb-up': { glyph: '👍', name: 'Thumb up' },
  'thumb-down': { glyph: '👎', name: 'Thumb down' },
} satisfies Record<ReactionTag, unknown>

/** A tag that this client does not know shows nothing. */
export function ReactionPicture({ tag }: { tag: string }) {
  const picture = pictures[tag]
  if (!picture) return null
  return (
    <span role="img" aria-label={picture.name}>
      {picture.glyph}
    </span>
  )
}
