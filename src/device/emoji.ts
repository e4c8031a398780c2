// Some Android keyboards write an emoji with a code of their own, which other devices cannot show.
import { getState } from '../core/store'

declare global {
  /** A packaging may put it on the page: the encodings of each emoji, in a fixed order. */
  var emojiTable: Record<string, readonly (readonly string[] | undefined)[]> | undefined
}

const androidEncoding = 6
const noEncoding = '-'

/** On other platforms, and without the table, the text stays as it is. */
export function toStandardEmoji(text: string): string {
  if (getState().platform.id !== 'Android') return text
  return Object.entries(globalThis.emojiTable ?? {}).reduce((converted, [emoji, encodings]) => {
    const code = encodings[androidEncoding]?.[0]
    return code && code !== noEncoding ? converted.replaceAll(code, emoji) : converted
  }, text)
}
