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

/** All mentions in their order, repeats included; with a prefix, only those of that kind. */
function scanMentions(body: string, prefix?: MentionPrefix): Mention[] {
  const mentions = Array.from(body.matchAll(mentionPattern), ({ 0: match, 1: mention = '', index }): Mention => {
    const end = index + match.length
    return { prefix: mention.startsWith('@') ? '@' : '#', text: mention.slice(1), range: [end - mention.length, end] }
  })
  return prefix ? mentions.filter((mention) => mention.prefix === prefix) : mentions
}

/** The distinct mentions of one kind, without their prefix. */
export function findMentions(body: string, prefix: MentionPrefix = '@'): string[] {
  return [...new Set(scanMentions(body, prefix).map((mention) => mention.text))]
}

/** The mention being typed: the one that ends at the caret when the text after the caret is left aside. */
export function findMentionAt(body: string, caret: number): Mention | undefined {
  return scanMentions(body.slice(0, caret)).find(({ range: [, end] }) => end === caret)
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
): (string | Markup)[] {
  const pieces: (string | Markup)[] = []
  let done = 0
  for (const mention of scanMentions(body)) {
    const marked = markup(mention)
    if (marked === undefined) continue
    const [start, end] = mention.range
    pieces.push(body.slice(done, start), marked)
    done = end
  }
  return [...pieces, body.slice(done)].filter((piece) => piece !== '')
}

/** Rewrites whole "@" mentions, from names to ids or back. Those for which `lookUp` has nothing stay as they are. */
export function replaceUserMentions(body: string, lookUp: (text: string) => string | undefined): string {
  return markupMentions(body, ({ prefix, text }) => (prefix === '@' ? `@${lookUp(text) ?? text}` : undefined)).join('')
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
  return scanMentions(text, '#').length === 1
}
