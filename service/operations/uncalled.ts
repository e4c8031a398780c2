// The operations that no screen calls. The stand-in knows them, but they find nothing and change nothing. Where the real
// reply is a record, the empty form is `{}`, which the client refuses. Remove a line when its operation is built.
import { forAnyone, inConversation, inOrg } from '../routing'

const list = () => []
const nothing = () => ({})
const invitation = () => ['ok', {}]

export const uncalled = [
  ...forAnyone({
    'GET version': nothing,
    'GET login': nothing,
    'GET invites/:token': invitation,
    'POST confirmations': invitation,
    'GET confirmations/:token': invitation,
    'POST confirmations/:token': invitation,
  }),
  ...inOrg({
    'GET org-users/:me/recent-conversations': list,
    'POST timelines/:timeline/posts': nothing,
    'POST admin-console/users': nothing,
  }),
  ...inConversation({
    'GET usernames': nothing,
    'GET reactions': nothing,
    'GET reactions/:me': () => ({ 'conversation-user-reaction': null }),
    'GET messages/:messageId/reactions': nothing,
    'GET messages/:messageId/reactions/:me': () => ({ 'conversation-message-user-reaction': null }),
  }),
]
