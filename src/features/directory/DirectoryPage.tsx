// Every page of the directory: a header, the search field, and one of its lists.
import { useLayoutEffect, useRef, useState } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { SearchField } from '../../ui/fields/SearchField'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { TabBar } from '../../widgets/navigation/TabBar'
import { DirectoryHeader } from './DirectoryHeader'
import { DirectoryList } from './DirectoryList'
import { IntersectionBar } from './IntersectionBar'
import { SelectedRecipients } from './SelectedRecipients'
import './directory.css'

export function DirectoryPage() {
  const orgId = useSubscription('selected-org-id')
  const mode = useSubscription('directory/interaction-mode')
  const headerExtra = orgId && (
    <>
      <DirectorySearchField orgId={orgId} />
      {mode === 'directory/selecting' && <SelectedRecipients />}
      {mode === 'directory/intersecting' && <IntersectionBar />}
    </>
  )
  return (
    <SlideNavPage
      header={<DirectoryHeader />}
      headerExtra={headerExtra}
      footer={mode === 'directory/browsing' && <TabBar />}
    >
      <DirectoryList />
    </SlideNavPage>
  )
}

function DirectorySearchField({ orgId }: { orgId: Uuid }) {
  const filter = useSubscription('directory/filter')
  const findsUsers = useSubscription('directory/can-select-users?')
  const field = useRef<HTMLInputElement>(null)
  const [resets, setResets] = useState(0)

  // A tap on the directory's tab ends the search while the page stays, so the field has to start afresh.
  useLayoutEffect(() => {
    if (!filter && !read('directory/filter') && field.current?.value.trim()) setResets((count) => count + 1)
  }, [filter])

  return (
    <SearchField
      key={resets}
      element={field}
      placeholder={findsUsers ? 'Find people, locations, and groups' : 'Find locations and groups'}
      initialValue={filter}
      onChange={(text) => dispatch('directory/search', orgId, text)}
      onClear={() => dispatch('directory/clear-search', orgId)}
    />
  )
}
