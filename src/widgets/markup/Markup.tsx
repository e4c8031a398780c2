// A person's text with its line breaks, links, mentions and hashtags.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { takeStart } from '../../model/text/display'
import { ExternalLink } from '../../ui/ExternalLink'
import { cutPieces } from './cutting'
import { Hashtag } from './Hashtag'
import { getMentionName, Mention } from './Mention'
import { cutLongWords, limitTurns } from './PlainText'
import { type MarkupOptions, type Piece, splitIntoPieces } from './pieces'
import { TextLink } from './TextLink'
import './markup.css'

export function Markup({ text, ...options }: { text: string | null | undefined } & MarkupOptions) {
  const pieces = splitIntoPieces(text ?? '', options).map((piece, position) => renderPiece(piece, position, options))
  return limitTurns(text ?? '', pieces)
}

/** Each character that is shown may stand for this many of the text, because a mention is a long id there. */
const mostCharactersPerShown = 20

/** The start of a text in one line, cut to a length as it is shown, with "…" when more follows. */
export function ShortMarkup({ text, length }: { text: string; length: number }) {
  const start = takeStart(text, length * mostCharactersPerShown)
  const pieces = splitIntoPieces(start, { lineBreaks: false, isPreview: false })
  const userIds = pieces.flatMap((piece) => (typeof piece !== 'string' && piece.kind === 'mention' ? piece.userId : []))
  const people = useSubscription('org-users-select', userIds)
  const { kept, isCut } = cutPieces(pieces, length, (userId) => `@${getMentionName(userId, people.get(userId))}`.length)
  return [...kept.map((piece, position) => renderPiece(piece, position, {})), isCut && '…']
}

function renderPiece(
  piece: Piece,
  position: number,
  { clickable = true, linksOnly = false }: MarkupOptions,
): ReactNode {
  if (typeof piece === 'string') return cutLongWords(piece, position)
  switch (piece.kind) {
    case 'break':
      return <br key={position} />
    case 'rest':
      return (
        <span key={position} className="plain-lines">
          {cutLongWords(piece.text, position)}
        </span>
      )
    case 'link': {
      const Link = linksOnly ? ExternalLink : TextLink
      return (
        <Link key={position} href={piece.href}>
          {cutLongWords(piece.text, position)}
        </Link>
      )
    }
    case 'mention':
      return <Mention key={position} userId={piece.userId} isClickable={clickable} />
    case 'hashtag':
      return <Hashtag key={position} tag={piece.tag} isClickable={clickable} />
  }
}
