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
    /** By name, as far as the names are known. Intersections come first. Undefined until the addressees have been fetched. */
    'conversations/sorted-addressees': (conversationId: Uuid) => Recipient[] | undefined
    'conversations/addressees-failed?': () => boolean
  }
}

function getName([kind, id]: Recipient): string {
  if (kind === 'intersection') return ''
  const person = kind === 'user' && read('org-user', id)
  // People are fetched as their rows are drawn. Whoever is still unknown comes last, so that no drawn row gives way.
  return (person ? findDisplayName(person) : read('org-group', id)?.name)?.toLowerCase() ?? '\uffff'
}

defineSubscriptions({
  'conversations/addressees-failed?': () => readOrg('showMessagesView')?.haveAddresseesFailed === true,
  'conversations/sorted-addressees': (_, conversationId) =>
    read('org-conversation-addressees', conversationId)
      ?.map(toRecipient)
      .sort((a, b) => compare(getName(a), getName(b))),
})
