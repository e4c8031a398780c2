// One's own devices, opened from the side menu, or a colleague's, opened from their profile.
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName } from '../../model/people/names'
import { Name } from '../../ui/Name'
import { PageHeading } from '../../ui/SettingsRow'
import { DeviceList } from '../../widgets/devices/DeviceList'
import { TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage, TopNavPage } from '../../widgets/frames/PageFrame'

export function DevicesPage() {
  const view = useSubscription('manage-devices/view')
  const name = findDisplayName(useSubscription('org-user', view?.userId) ?? {})
  const title = 'Registered devices and addresses'
  if (view?.showBackButtonInHeader) {
    return (
      <SlideNavPage header={<TitleNavHeader person={name} title="Devices" />}>
        <section>
          <DeviceList
            title={title}
            explanation={
              <>
                <Name>{name ?? 'This person'}</Name> can log in with any of these.
              </>
            }
          />
        </section>
      </SlideNavPage>
    )
  }
  return (
    <TopNavPage title={null}>
      <section>
        <PageHeading>My Devices</PageHeading>
        <DeviceList title={title} explanation="You can log in with any of these. Remove what you no longer use." />
      </section>
    </TopNavPage>
  )
}
