// Mentions in a text: "@" and a person, or "#" and a timeline, from one terminator to the next.
import { isUuid } from '../../core/ids'
import type { Uuid } from '../schema'

type MentionPrefix = '@' | '#'

type Mention = {
  prefix: MentionPrefix
  /** What follows the prefix: a name or a tag as typed, or an id. */
  text: string
  /** Where it stands, prefix included; the end is exclusive. */
  range: [start: number, end: number]
}

const terminatorPattern = /[\s:,.?!]/g
const mentionPattern = /(?:^|[\s:,.?!])([@#][^\s:,.?!]+)/g

/**
 * People also type mentions in brackets and quotes, and with no blank after an emoji or a Chinese comma. The other signs
 * of a plain keyboard stand before "@" and "#" in addresses.
 */
const openingSign = String.raw`(?:[\s:,.?!"'([{]|\ufe0f|[^\p{ASCII}\p{L}\p{M}\p{N}])`
const typedMentionPattern = RegExp(`(?:^|${openingSign})([@#](?:(?!${openingSign}[@#])[^\\s:,.?!])+)`, 'gu')
/** What may touch the end of a typed mention, as in "(@ben's)". */
const endingPattern = /(?:['’]s)?(?:["';)\]}-]|(?!\p{ASCII})\p{P}){0,9}$/u

/** A terminator that takes no room. In a sent text it stands between a mention and such a sign. */
const separator = '\ufeff'

/** All mentions in their order, repeats included. */
function scanMentions(body: string, pattern = mentionPattern): Mention[] {
  return Array.from(body.matchAll(pattern), ({ 0: match, 1: mention = '', index }) => {
    const end = index + match.length
    return { prefix: mention.startsWith('@') ? '@' : '#', text: mention.slice(1), range: [end - mention.length, end] }
  })
}

/** The distinct mentions of one kind, without their prefix. */
export function findMentions(body: string, prefix: MentionPrefix = '@'): string[] {
  return [...new Set(scanMentions(body).flatMap((mention) => (mention.prefix === prefix ? mention.text : [])))]
}

/** The mention being typed: the one that ends at the caret when the text after the caret is left aside. */
export function findMentionAt(body: string, caret: number): Mention | undefined {
  return scanMentions(body.slice(0, caret), typedMentionPattern).find(({ range: [, end] }) => end === caret)
}

/** Puts a mention in the place of a typed word. The caret lands after the blank that follows, which is added if need be. */
export function insertMention(body: string, mention: string, [start, end]: Mention['range']) {
  const rest = body.slice(end)
  const text = body.slice(0, start) + mention + (/^\s/.test(rest) ? '' : ' ') + rest
  return { text, caret: start + mention.length + 1 }
}

/**
 * Cuts a text into its plain pieces and what `markup` makes of its mentions. A mention for which `markup` gives nothing
 * stays part of the text around it. No piece is empty.
 */
export function markupMentions<Markup>(
  body: string,
  markup: (mention: Mention) => Markup | undefined,
  pattern = mentionPattern,
): (string | Markup)[] {
  const pieces: (string | Markup)[] = []
  let done = 0
  for (const mention of scanMentions(body, pattern)) {
    const marked = markup(mention)
    if (marked === undefined) continue
    const [start, end] = mention.range
    pieces.push(body.slice(done, start), marked)
    done = end
  }
  return [...pieces, body.slice(done)].filter((piece) => piece !== '')
}

/** Where the name or the tag of a typed mention ends. Undefined when nobody has the name. */
function findEnd({ prefix, text }: Mention, findUserId: (name: string) => Uuid | undefined): number | undefined {
  const ending = text.search(endingPattern)
  if (prefix === '#') return ending
  // A name may hold the very signs that end another, as "o'neil" does.
  const ends = [text.length, ending, text.search(/[^\p{L}\p{M}\p{N}_@-]/u)]
  return ends.find((end) => end > 0 && findUserId(text.slice(0, end)))
}

/**
 * A typed text as it is sent: people are mentioned by id instead of by name, and each mention stands between terminators.
 * Names that nobody has stay as they are.
 */
export function toSentText(typed: string, findUserIdByName: (name: string) => Uuid | undefined): string {
  const findUserId = (name: string) => (isUuid(name) ? name : findUserIdByName(name))
  function toSentMention(mention: Mention) {
    const { prefix, text, range } = mention
    const end = findEnd(mention, findUserId)
    if (!end) return undefined
    const [name, rest] = [text.slice(0, end), text.slice(end)]
    const separateFrom = (index: number) => (/[^\s:,.?!]/.test(typed.charAt(index)) ? separator : '')
    const mentioned = prefix + (prefix === '@' ? findUserId(name) : name)
    return separateFrom(range[0] - 1) + mentioned + separateFrom(range[1] - rest.length) + rest
  }
  return markupMentions(typed, toSentMention, typedMentionPattern).join('')
}

/** The way back, for a text that is to be edited. */
export function toTypedText(sent: string, findName: (userId: string) => string | undefined): string {
  const texts = markupMentions(sent, ({ prefix, text }) => `${prefix}${(prefix === '@' && findName(text)) || text}`)
  return texts.join('').replace(/\ufeff(?![\p{L}\p{M}\p{N}_])/gu, '')
}

export function findMentionedUserId({ prefix, text }: Mention): Uuid | undefined {
  return prefix === '@' && isUuid(text) ? text : undefined
}

/** People count only when mentioned by id. A timeline is given by its id, or else by its hashtag with the "#". */
export function getMentionedEntities(bodies: Iterable<string | null | undefined>): {
  users: ReadonlySet<Uuid>
  timelines: ReadonlySet<string>
} {
  const users = new Set<Uuid>()
  const timelines = new Set<string>()
  for (const body of bodies) {
    for (const { prefix, text } of scanMentions(body ?? '')) {
      if (prefix === '#') timelines.add(isUuid(text) ? text : `#${text}`)
      else if (isUuid(text)) users.add(text)
    }
  }
  return { users, timelines }
}

/** Makes a name fit to follow an "@" as one mention. */
export function replaceTerminators(name: string): string {
  return name.replace(terminatorPattern, '_')
}

/** True for a text with exactly one hashtag, whatever other words it has. */
export function isHashtag(text: string): boolean {
  return scanMentions(text).filter(({ prefix }) => prefix === '#').length === 1
}
