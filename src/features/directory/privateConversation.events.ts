// Starting a private conversation by choosing one person in the directory.
import { onEvent, onOpening } from '../../core/events'
import type { Recipient } from '../../model/groups/recipient'

declare module '../../core/events' {
  interface Events {
    'private-conversation/start-user-selection': []
    'private-conversation/initiate-from-directory-selection': [chosen: Recipient]
  }
}

onOpening('private-conversation/start-user-selection', () => ({
  dispatch: [
    'directory/start-selection',
    {
      viewMarker: 'recent-conversations',
      canSelectGroups: false,
      canIntersectGroups: false,
      multiSelect: false,
      selectionHandler: ['private-conversation/initiate-from-directory-selection'],
    },
  ],
}))

onEvent('private-conversation/initiate-from-directory-selection', ({ state: { selectedOrgId, user } }, [kind, to]) => {
  if (selectedOrgId === null || !user.authUser || kind !== 'user') return undefined
  return { dispatch: ['show-private-conversation', selectedOrgId, user.authUser.id, to] }
})
