// What the post editor reads.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { toSet } from '../../core/values'
import { getPostingTargets } from '../../model/feeds/posting'
import type { TimelineReference } from '../../model/feeds/timeline'
import { defaultEditConversationView } from '../../state/org/editConversationView'
import { readOrg } from '../../state/org/readOrg'
import { type Draft, isComplete } from './draft'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'posts/draft': () => Draft
    'posts/can-save?': () => boolean
    /** Where the new post can go: the targets that the editor was opened for, then the user's own. */
    'posts/edit-conv-timeline-refs': () => TimelineReference[]
  }
}

defineSubscriptions({
  'posts/draft': () => readOrg('editConversationView') ?? defaultEditConversationView,
  'posts/can-save?': () => isComplete(read('posts/draft')) && read('should-connect?') !== false,
  'posts/edit-conv-timeline-refs': () => {
    const [org, user] = [read('selected-org'), read('auth-org-user-profile')]
    const own = org && user ? getPostingTargets(org, user, (id) => read('org-group', id)) : []
    return [...toSet([...read('posts/draft').nonMemberPostingTimelines, ...own])]
  },
})
