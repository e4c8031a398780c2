// The operations that the stand-in knows but does not perform: they find nothing and change nothing. Where the real
// reply is a record, the empty form is `{}`, which the client refuses. Strike a line when its operation is built.
import { type Call, forAnyone, inConversation, inEnvelope, inOrg, signedIn } from '../routing'

/**
 * Each form is a function that builds its reply anew, so nothing done to one reply can show up in
 * the next. This one is for paths that answer with a bare array.
 */
const list = () => []
/**
 * Takes no call, so neither the ids in the path nor the body are looked at by the handler:
 * whatever is sent gets the same answer.
 */
const nothing = () => ({})
/**
 * Unlike the other forms this one needs the call, because `inEnvelope` builds the outer reply from
 * it. Only the content is empty.
 */
const envelope = (call: Call) => inEnvelope(call, {})
/**
 * Marking as read and as unread both answer with the list of changed notifications, here none.
 * Muting and unmuting use `nothing` instead.
 */
const activity = () => ({ 'notification/values': [] })
/**
 * The counts are zero to agree with the empty `data`, so a client that pages by the total has no
 * reason to ask for more. Searching and trending share this form.
 */
const gifs = () => ({ format: 'gif', pagination: { total_count: 0, count: 0, offset: 0 }, data: [] })
/**
 * A pair of a status and a record, the same shape in which registering an address answers. The
 * list of somebody's invites has the same status but needs an empty array inside, so it is written
 * out at its route.
 */
const invitation = () => ['ok', {}]

/**
 * The wrappers group the paths by what they hang under, so a line has to stay in the right one: a
 * path in `inOrg` is relative to the org, and one in `inConversation` to a single conversation.
 * That is why `PUT` and `DELETE` can stand there without a path: they act on the conversation
 * itself. The kind of emptiness matters per line. A list must be an array, possibly under its key,
 * and a single reaction that does not exist is `null` under its key, not a missing key.
 */
export const emptyForms = [
  ...forAnyone({
    'GET version': nothing,
    'GET login': nothing,
    'POST recover-login': nothing,
    'POST recover-login/support': () => ({ message: '' }),
    'GET invites/:token': invitation,
    'POST invites/:token': invitation,
    'POST confirmations': invitation,
    'GET confirmations/:token': invitation,
    'POST confirmations/:token': invitation,
  }),

  ...signedIn({
    'POST log': nothing,
    'POST report-content': nothing,
    'POST send-invite': nothing,
    'DELETE invites/:token': invitation,
    'POST users/:me/notifications/clear-all': nothing,
    'GET gifs/search': gifs,
    'GET gifs/trending': gifs,
  }),

  ...inOrg({
    'GET org-users': list,
    'GET org-users-in-sort-name-order': list,
    'GET users-and-groups': list,

    'GET org-users/:userId/auth-tokens-info': list,
    'POST org-users/:userId/auth-tokens-info': nothing,
    'POST org-users/:userId/registered-emails': nothing,
    'DELETE org-users/:userId/registered-emails/:email': nothing,
    'POST org-users/:userId/registered-phones': nothing,
    'DELETE org-users/:userId/registered-phones/:phone': nothing,
    'POST org-users/:userId/redact': nothing,
    'POST org-users/:userId/unredact': nothing,
    'POST org-users/:userId/reset-password': nothing,
    'POST org-users/:userId/nps-response': nothing,
    'GET org-users/:userId/invites': () => ['ok', { invites: [] }],
    'POST org-users/:userId/invites': invitation,
    'GET org-users/:userId/file-uploads': () => ({ 'file-uploads': [] }),
    'GET org-users/:userId/available-apps': () => ({ apps: [] }),
    'POST org-users/:userId/tolkapps/:app/app-url': nothing,

    'POST org-users/:me/files': nothing,
    'GET org-users/:me/recent-conversations': list,
    'GET org-users/:me/helpdesk/questions': () => ({ 'helpdesk-questions': [] }),
    'POST org-users/:me/helpdesk/answer/:source/:question': nothing,
    'POST org-users/:me/activity-notifications/read': activity,
    'POST org-users/:me/activity-notifications/unread': activity,
    'POST org-users/:me/activity-notifications/mute': nothing,
    'POST org-users/:me/activity-notifications/unmute': nothing,

    'GET groups-in-sort-name-order': list,
    'POST groups-excluding-subtrees': list,
    'GET groups/:groupId/members': list,
    'POST groups/pivot-groups': list,
    'POST groups/upsert': nothing,
    'POST groups/update': nothing,

    'POST conversations/create': envelope,
    'POST conversations/upsert': nothing,
    'POST conversations/retire': nothing,

    'POST newsfeed/posts/create': envelope,
    'PUT newsfeed/posts/:postId': envelope,
    'DELETE newsfeed/posts/:postId': envelope,
    'GET newsfeed/posts/:postId/dashboard': envelope,
    'GET timelines-by-tag': () => ({ timelines: [] }),
    'POST timelines/:timeline/posts': nothing,
    'POST timelines/:ownerType/:ownerId/:timeline/participants/:me': nothing,

    'GET admin-console': () => ({ stats: {} }),
    'GET admin-console/actions': list,
    'POST admin-console/action-errors': () => ({ error: null }),
    'GET admin-console/any-users': list,
    'POST admin-console/any-users': nothing,
    'POST admin-console/submit': nothing,
    'POST admin-console/upload': nothing,
    'POST admin-console/users': nothing,
  }),

  ...inConversation({
    PUT: envelope,
    DELETE: envelope,
    'GET addressees': list,
    'POST addressees': (call) => inEnvelope(call, { addressees: [] }),
    'GET usernames': nothing,
    'PUT participants/:me/read': envelope,
    'POST translate': nothing,
    'POST messages/:messageId/translate': nothing,

    'POST poll/vote': nothing,
    'POST shiftswap/offer': nothing,
    'DELETE shiftswap/offer/:offerId': nothing,
    'POST shiftswap/accept': nothing,
    'POST shiftswap/approve': nothing,
    'POST shiftswap/cancel': nothing,

    'GET reactions': nothing,
    'GET reactions/:me': () => ({ 'conversation-user-reaction': null }),
    'POST reactions/:me': nothing,
    'DELETE reactions/:me': nothing,
    'GET messages/:messageId/reactions': nothing,
    'GET messages/:messageId/reactions/:me': () => ({ 'conversation-message-user-reaction': null }),
    'POST messages/:messageId/reactions/:me': nothing,
    'DELETE messages/:messageId/reactions/:me': nothing,
  }),
]
