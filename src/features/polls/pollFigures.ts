// The figures that a poll shows: the share of each option, and the time that is left.
import type { PollConversation } from '../../model/conversations/poll'
import type { Uuid } from '../../model/schema'

export function isPastDeadline({ poll_time: deadline }: Pick<PollConversation, 'poll_time'>, now: Date): boolean {
  return deadline !== null && deadline < now
}

export function countVotes(results: PollConversation['results']): number {
  return Object.values(results).reduce((sum, count) => sum + count, 0)
}

/** The percentage is cut, not rounded. Options that tie all lead. */
export function getShare(results: PollConversation['results'], optionId: Uuid) {
  const [count, total] = [results[optionId], countVotes(results)]
  return {
    percent: total === 0 ? 0 : Math.floor((100 * (count ?? 0)) / total),
    isLeading: count === Math.max(...Object.values(results)),
  }
}

const secondsPerUnit = [
  ['d', 86_400],
  ['h', 3600],
  ['m', 60],
] as const

/** Undefined while the deadline is a month or more away. */
export function findCountdown(deadline: Date, now: Date): string | undefined {
  if (now > deadline) return 'ended'
  const inAMonth = new Date(now)
  inAMonth.setMonth(now.getMonth() + 1)
  if (deadline >= inAMonth) return undefined
  const seconds = (deadline.getTime() - now.getTime()) / 1000
  const [unit, length] = secondsPerUnit.find(([, length]) => seconds >= length) ?? ['s', 1]
  return `ends in ${Math.floor(seconds / length)}${unit}`
}
