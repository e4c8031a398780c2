// The warnings and notices that are showing.
import { defineSubscriptions, read } from '../../core/subscriptions'
import type { Notice, Warning } from '../../state/notices'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    notifications: () => Notice[] | null
    warnings: () => Warning[] | null
    'warnings+errors-only': () => Warning[]
  }
}

defineSubscriptions({
  notifications: ({ state }) => state.notifications,
  warnings: ({ state }) => state.warnings,
  'warnings+errors-only': () =>
    (read('warnings') ?? []).filter(({ level }) => level === 'warning' || level === 'danger'),
})
