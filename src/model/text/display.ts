// Limits on how much of a person's text is drawn. The text itself, as stored and sent, is never changed.

/** No script stacks more marks on one letter. Joiners count too, or they could be used to start a new run. */
const overlongMarksPattern = /([\p{M}\p{Cf}]{8})[\p{M}\p{Cf}]+/gu

/** More than any preview has room for, even when the text is full of mentions, which are long ids here. */
const previewLength = 600

/** Hundreds of accents on one letter paint over their neighbours, and thousands take the browser seconds to shape. */
export function capMarks(text: string): string {
  return text.replace(overlongMarksPattern, '$1')
}

/** The start of a text. It never ends in half of a character. */
export function takeStart(text: string, length = previewLength): string {
  return text.length <= length ? text : text.slice(0, length).replace(/[\ud800-\udbff]$/, '')
}
