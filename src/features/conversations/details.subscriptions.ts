// What the details of a conversation show.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { compare } from '../../core/values'
import { toRecipient } from '../../model/conversations/addressee'
import type { Recipient } from '../../model/groups/recipient'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { readOrg } from '../../state/org/readOrg'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    /** A short list by name, with intersections first. Undefined until the addressees have been fetched. */
    'conversations/sorted-addressees': (conversationId: Uuid) => Recipient[] | undefined
    'conversations/addressees-failed?': () => boolean
  }
}

function getName([kind, id]: Recipient): string {
  if (kind === 'intersection') return ''
  const person = kind === 'user' && read('org-user', id)
  return (person ? findDisplayName(person) : read('org-group', id)?.name)?.toLowerCase() ?? ''
}

/** The names of a longer list come bit by bit, as it is scrolled. Sorting it by them would move what is being read. */
const mostSorted = 100

defineSubscriptions({
  'conversations/addressees-failed?': () => readOrg('showMessagesView')?.haveAddresseesFailed === true,
  'conversations/sorted-addressees': (_, conversationId) => {
    const recipients = read('org-conversation-addressees', conversationId)?.map(toRecipient)
    if (!recipients || recipients.length > mostSorted) return recipients
    return recipients.sort((a, b) => compare(getName(a), getName(b)))
  },
})
