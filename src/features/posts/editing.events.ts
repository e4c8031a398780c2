// What the fields of the post editor change in the draft.
import { onEvent } from '../../core/events'
import { isEqual, toSet } from '../../core/values'
import type { TimelineReference } from '../../model/feeds/timeline'
import { type Draft, updateDraft } from '../../state/org/conversationDraft'

declare module '../../core/events' {
  interface Events {
    'posts/change-post': [fields: Partial<Pick<Draft['conversation'], 'name' | 'disable_replies'>>]
    'posts/change-options': [options: Partial<Pick<Draft, 'is_announcement' | 'retire'>>]
    'posts/add-addressed-timeline': [target: TimelineReference]
    'posts/remove-addressed-timeline': [target: TimelineReference]
  }
}

onEvent('posts/change-post', ({ state }, fields) => ({
  state: updateDraft(state, ({ conversation }) => ({ conversation: { ...conversation, ...fields } })),
}))

onEvent('posts/change-options', ({ state }, options) => ({ state: updateDraft(state, () => options) }))

// The whole org and single groups exclude each other. Several groups go together.
onEvent('posts/add-addressed-timeline', ({ state }, target) => ({
  state: updateDraft(state, ({ selectedTimelines }) => {
    const kept = [...selectedTimelines].filter(({ type }) => type !== 'org' && target.type !== 'org')
    return { selectedTimelines: toSet([...kept, target]) }
  }),
}))

onEvent('posts/remove-addressed-timeline', ({ state }, target) => ({
  state: updateDraft(state, ({ selectedTimelines }) => ({
    selectedTimelines: toSet([...selectedTimelines].filter((other) => !isEqual(other, target))),
  })),
}))
