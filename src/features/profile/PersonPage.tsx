// The two pages that show a profile: a colleague's, opened from anywhere, and the user's own, opened from the menu.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Uuid } from '../../model/schema'
import { EmptyState } from '../../ui/EmptyState'
import { LogoNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage, TopNavPage } from '../../widgets/frames/PageFrame'
import { Profile } from './Profile'

export function PersonPage() {
  const userId = useSubscription('profile/shown-user-id')
  const person = useSubscription('people/person', userId)
  return (
    <SlideNavPage header={<LogoNavHeader title={!person && 'Profile'} />}>
      {person ? <Profile key={userId} person={person} /> : <MissingProfile userId={userId} />}
    </SlideNavPage>
  )
}

export function OwnProfilePage() {
  const userId = useSubscription('auth-user-id')
  const person = useSubscription('people/person', userId)
  return (
    <TopNavPage title={!person && 'My Profile'}>
      {person ? <Profile person={person} /> : <MissingProfile userId={userId} />}
    </TopNavPage>
  )
}

function MissingProfile({ userId }: { userId: Uuid | null | undefined }) {
  const orgId = useSubscription('selected-org-id')
  return (
    <section>
      <EmptyState icon="person" onRetry={() => orgId && userId && dispatch('profile/fetch-person', orgId, userId)}>
        This profile has not been loaded yet.
      </EmptyState>
    </section>
  )
}
