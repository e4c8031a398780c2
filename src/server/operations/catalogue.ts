// Every operation of the service that the client calls, by name.
import { conversationOperations } from './conversations'
import { messageOperations } from './messages'
import { notificationOperations } from './notifications'
import { peopleOperations } from './people'
import { signInOperations } from './signIn'

export const operations = {
  ...signInOperations,
  ...peopleOperations,
  ...conversationOperations,
  ...messageOperations,
  ...notificationOperations,
}
