// Cuts a text that has been split into pieces down to a number of characters.
import { takeStart } from '../../model/text/display'
import type { Piece } from './pieces'

/** A mention or a hashtag is kept whole, since half of one would name something else. */
function cutPiece(piece: Piece, length: number): Piece {
  if (typeof piece === 'string') return takeStart(piece, length)
  return 'text' in piece ? { ...piece, text: takeStart(piece.text, length) } : piece
}

/** `measureMention` gives the length of a mention as it is shown, with the person's name in place of the id. */
export function cutPieces(pieces: readonly Piece[], limit: number, measureMention: (userId: string) => number) {
  function measure(piece: Piece): number {
    if (typeof piece === 'string') return piece.length
    if (piece.kind === 'mention') return measureMention(piece.userId)
    return piece.kind === 'hashtag' ? piece.tag.length : 'text' in piece ? piece.text.length : 0
  }

  const kept: Piece[] = []
  let room = limit
  for (const piece of pieces) {
    if (room <= 0) return { kept, isCut: true }
    const shortened = cutPiece(piece, room)
    kept.push(shortened)
    if (measure(shortened) < measure(piece)) return { kept, isCut: true }
    room -= measure(piece)
  }
  return { kept, isCut: false }
}
