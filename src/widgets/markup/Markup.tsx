// A person's text with its line breaks, links, mentions and hashtags.
import type { ReactNode } from 'react'
import { hasTooManyTurns } from '../../model/text/display'
import { ExternalLink } from '../../ui/ExternalLink'
import { Mention } from './Mention'
import { type MarkupOptions, type Piece, splitIntoPieces } from './pieces'
import './markup.css'

export function Markup({ text, ...options }: { text: string | null | undefined } & MarkupOptions) {
  const pieces = splitIntoPieces(text ?? '', options).map(renderPiece)
  return hasTooManyTurns(text ?? '') ? <bdo dir="ltr">{pieces}</bdo> : pieces
}

function renderPiece(piece: Piece, position: number): ReactNode {
  if (typeof piece === 'string') return piece
  switch (piece.kind) {
    case 'break':
      return <br key={position} />
    case 'soft-break':
      return <wbr key={position} />
    case 'rest':
      return (
        <span key={position} className="plain-lines">
          {piece.text}
        </span>
      )
    case 'link':
      return (
        <ExternalLink key={position} href={piece.href}>
          {piece.text}
        </ExternalLink>
      )
    case 'mention':
      return <Mention key={position} userId={piece.userId} />
    case 'hashtag':
      return (
        <span key={position} className="hashtag">
          {piece.tag}
        </span>
      )
  }
}
