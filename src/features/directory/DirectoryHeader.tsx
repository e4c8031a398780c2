// The bar at the top of the directory. It also ends a selection, and the editing of an intersection.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { canEditGroups } from '../../model/people/rights'
import { Icon } from '../../ui/Icon'
import { BackLink, NavButton, NavControl, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { TopNavHeader } from '../../widgets/frames/TopNavHeader'

export function DirectoryHeader() {
  const wayOut = useSubscription('directory/way-out')
  const title = useSubscription('directory/title')
  const isSearching = useSubscription('directory/filter') !== undefined
  const isIntersecting = useSubscription('directory/interaction-mode') === 'directory/intersecting'
  const viewer = useSubscription('auth-org-user-profile')
  const createGroup = viewer && canEditGroups(viewer) && (
    <NavControl icon="group_add" label="New group" onTap={() => dispatch('mg-webui.views.directory/create-group')} />
  )
  if (!wayOut) return <TopNavHeader title={title} control={createGroup} />

  const cancel = (
    <NavButton onTap={() => dispatch(isIntersecting ? 'directory/cancel-edit-intersection' : 'directory/leave-page')}>
      Cancel
    </NavButton>
  )
  return (
    <TitleNavHeader
      title={isSearching ? <Icon name="search" label="Search" /> : title}
      back={wayOut === 'cancel' ? cancel : <BackLink event={['directory/leave-page']} />}
      control={<Control isIntersecting={isIntersecting} />}
    />
  )
}

function Control({ isIntersecting }: { isIntersecting: boolean }) {
  const selection = useSubscription('directory/selection')
  const address = useSubscription('directory/list-address')
  if (isIntersecting) {
    return <NavButton onTap={() => dispatch('directory/save-edit-intersection')}>Save Filter</NavButton>
  }
  if (selection?.multiSelect) {
    return (
      <NavButton disabled={selection.recipients.length === 0} onTap={() => dispatch('directory/continue')}>
        Continue
      </NavButton>
    )
  }
  if (selection || address?.[0] !== 'group-members') return null
  return (
    <NavControl icon="info_outline" label="Group details" onTap={() => dispatch('people/open-group', address[2])} />
  )
}
