// Which buttons a reactions bar shows, and with which counts.
import { type ReactionCounts, type ReactionTag, reactionTags } from '../../model/conversations/reaction'
import { type OrgConfig, showsReactionCountBeforeReacting } from '../../model/people/orgConfig'

/** What is known of the reactions to one message or post. */
interface Reactions {
  counts: ReactionCounts
  ownTag: string | null
}

interface BarButton {
  tag: ReactionTag
  count: number | undefined
  isOwn: boolean
}

/** The activity list can show "surprise" and "sad", but no bar offers them, whatever the org permits. */
const barTags = reactionTags.filter((tag) => tag !== 'surprise' && tag !== 'sad')

/** Each person has one reaction at most, so choosing a tag takes one from the count of the tag chosen before. */
export function withOwnTag({ counts, ownTag }: Reactions, tag: string | null): Reactions {
  const next = { ...counts }
  if (ownTag !== null) next[ownTag] = (next[ownTag] ?? 0) - 1
  if (tag !== null) next[tag] = (next[tag] ?? 0) + 1
  return { counts: next, ownTag: tag }
}

export function hasReactions({ counts }: Reactions): boolean {
  return barTags.some((tag) => (counts[tag] ?? 0) > 0)
}

/** A tag that the org no longer permits stays for those who chose it, so that they can take it back. */
export function getButtons(reactions: Reactions, config: OrgConfig | null | undefined, isAuthor: boolean): BarButton[] {
  const { counts, ownTag } = reactions
  const permitted = config?.reactions?.['permitted-reaction-tags']
  const showsCounts = isAuthor || ownTag !== null || showsReactionCountBeforeReacting(config)
  return barTags
    .filter((tag) => !permitted?.size || permitted.has(tag) || tag === ownTag)
    .map((tag) => ({ tag, count: showsCounts ? Math.max(0, counts[tag] ?? 0) : undefined, isOwn: tag === ownTag }))
}
