// What the feed screens share: the row of timelines, the search field, and the posts or the results of the search.
import { type ReactNode, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { dispatch } from '../../core/events'
import { toKey } from '../../core/json'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { EmptyState } from '../../ui/EmptyState'
import { SearchField } from '../../ui/fields/SearchField'
import { TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage, TopNavPage } from '../../widgets/frames/PageFrame'
import { TabBar } from '../../widgets/navigation/TabBar'
import { WindowList } from '../../widgets/windowList/WindowList'
import { CountedPost, Post } from './Post'
import { type FeedName, getSource, type PostList } from './postLists'
import { TimelineStrip } from './TimelineStrip'
import './newsfeed.css'

interface ListProps {
  shows: ['feed', FeedName] | ['timeline', idOrTag: string]
  /** An `li` above the posts. */
  banner?: ReactNode
  empty: string
}

interface Props extends ListProps {
  isTab?: boolean
  title: ReactNode
  control?: ReactNode
}

/** Further down than this, the row of timelines makes room for the posts. */
const nearTopPx = 200

export function FeedPage({ isTab, title, control, ...list }: Props) {
  const orgId = useSubscription('selected-org-id')
  // A screen that is returned to starts as it was left, or its posts would stand lower than before.
  const [isNearTop, setNearTop] = useState(() => (read('top-view')?.markerData ?? 0) <= nearTopPx)
  const strip = <TimelineStrip isCollapsed={!isNearTop} />
  const posts = orgId !== null && <Posts {...list} orgId={orgId} onScroll={setNearTop} />
  if (isTab) {
    return (
      <TopNavPage title={title} control={control} subHeader={strip} headerExtra={<PostSearchField />}>
        {posts}
      </TopNavPage>
    )
  }
  const header = (
    <>
      <TitleNavHeader title={title} control={control} />
      {strip}
    </>
  )
  return (
    <SlideNavPage header={header} headerExtra={<PostSearchField />} footer={<TabBar />}>
      {posts}
    </SlideNavPage>
  )
}

function Posts(props: ListProps & { orgId: Uuid; onScroll: (isNearTop: boolean) => void }) {
  const { orgId, shows, banner, empty, onScroll } = props
  const text = useSubscription('newsfeed/title-search-filter')
  const own: PostList = shows[0] === 'feed' ? ['feed', orgId, shows[1]] : ['timeline', orgId, shows[1]]
  const isSearching = text.trim() !== ''
  const address: PostList = isSearching ? ['post-search', orgId, getSource(own), text] : own
  return (
    <WindowList
      key={toKey(address)}
      id="newsfeed"
      address={address}
      Row={address[0] === 'feed' ? CountedPost : Post}
      preContent={!isSearching && banner}
      empty={isSearching ? 'No posts found' : <EmptyState icon="article" title={empty} />}
      onScrollEvent={(_, { contScrollTop }) => onScroll(contScrollTop <= nearTopPx)}
    />
  )
}

function PostSearchField() {
  const field = useRef<HTMLInputElement>(null)
  const [fieldNumber, renewField] = useReducer((count: number) => count + 1, 0)
  const text = useSubscription('newsfeed/title-search-filter')

  // A tap on the News tab ends the search while this field stays on the screen, still holding the old text.
  useLayoutEffect(() => {
    if (text === '' && field.current?.value !== read('newsfeed/title-search-filter')) renewField()
  }, [text])

  return (
    <SearchField
      key={fieldNumber}
      element={field}
      placeholder="search posts"
      initialValue={text}
      onChange={(typed) => dispatch('newsfeed/start-title-search', read('selected-org-id'), typed)}
    />
  )
}
