// Limits on how much of a person's text is drawn. The text itself, as stored and sent, is never changed.

/** No script stacks more marks on one letter. Joiners count too, or they could be used to start a new run. */
const overlongMarksPattern = /([\p{M}\p{Cf}]{8})[\p{M}\p{Cf}]+/gu

/** More than any preview has room for, even when the text is full of mentions, which are long ids here. */
export const previewLength = 600

/** Hundreds of accents on one letter paint over their neighbours, and thousands take the browser seconds to shape. */
export function capMarks(text: string): string {
  return text.replace(overlongMarksPattern, '$1')
}

/** The start of a text. It never ends in half of a character. */
export function takeStart(text: string, length = previewLength): string {
  return text.length <= length ? text : text.slice(0, length).replace(/[\ud800-\udbff]$/, '')
}

/** For a name, a job title and whatever else is meant to be short, though nothing keeps it so. */
export function toLabel(text: string | null | undefined): string | undefined {
  return text ? capMarks(takeStart(text)) : undefined
}

const rightToLeft = '[\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc]'
const turnPattern = new RegExp(`${rightToLeft}[^\\p{L}\\p{N}]{0,9}(?!${rightToLeft})[\\p{L}\\p{N}]`, 'gu')
const maxTurns = 1000

/** No real text changes its direction this often, and putting such a text in order holds the browser up. */
export function hasTooManyTurns(text: string): boolean {
  return text.length > 2 * maxTurns && (text.match(turnPattern)?.length ?? 0) > maxTurns
}
