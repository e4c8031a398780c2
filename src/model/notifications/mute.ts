// What a person can mute: everywhere, in a conversation, in a poll and on a timeline.
import * as v from 'valibot'
import type { ConversationType } from '../conversations/kinds'
import { boolean, type Infer, mapOf, string } from '../schema'

const OrgUserGlobalMuteToggleSchema = v.picklist([
  'auto-tolk',
  'news-post',
  'news-post-reaction',
  'message',
  'poll',
  'message-reaction',
])
export type OrgUserGlobalMuteToggle = Infer<typeof OrgUserGlobalMuteToggleSchema>

export const timelineMuteToggles = ['news-post', 'news-post-reaction', 'all'] as const

/** Any text is a key: shift swaps have toggles that no enumeration lists. */
export const MutePreferencesSchema = mapOf(string, boolean)
export type MutePreferences = Infer<typeof MutePreferencesSchema>

export const defaultGlobalMutePreferences: Readonly<Record<OrgUserGlobalMuteToggle, boolean>> = {
  'auto-tolk': false,
  message: false,
  'message-reaction': false,
  'news-post': false,
  'news-post-reaction': false,
  poll: false,
}

/** The toggles of a conversation in the order shown, each with the word that follows "Mute ". */
export const muteToggleNames: { readonly [Type in ConversationType]?: Readonly<Record<string, string>> } = {
  private: { all: 'all' },
  group: { all: 'all' },
  poll: { all: 'all', vote: 'votes', message: 'chat' },
  shiftswap: {
    all: 'all',
    offer: 'offers',
    accept: 'acceptances',
    approve: 'approvals',
    cancel: 'cancellations',
    message: 'chat',
  },
}

/** A conversation counts as muted as soon as one kind of its notifications is. */
export function isMuted(preferences: MutePreferences | null | undefined): boolean {
  return Object.values(preferences ?? {}).includes(true)
}
