// The page of the conversations tab.
import { useSubscription } from '../../core/useSubscription'
import { TopNavPage } from '../../widgets/frames/PageFrame'
import { WindowList } from '../../widgets/windowList/WindowList'
import { ConversationListItem } from './ConversationListItem'

export function ConversationsPage() {
  const orgId = useSubscription('selected-org-id')
  const archived = useSubscription('conversations/showing-archive?')
  const title = useSubscription('conversations/tab-name')
  return (
    <TopNavPage title={title}>
      {orgId !== null && (
        <WindowList
          key={String(archived)}
          id="recent-conversations"
          address={['conversations', orgId, archived]}
          Row={ConversationListItem}
          empty={archived ? 'No archived Tolks' : 'No Tolks yet'}
        />
      )}
    </TopNavPage>
  )
}
