// The user's orgs, each with what waits there.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { toLabel } from '../../model/text/display'
import { Badge } from '../../ui/Badge'
import { Icon } from '../../ui/Icon'
import { PageHeading, SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { TopNavPage } from '../../widgets/frames/PageFrame'

export function OrgsPage() {
  const orgs = Object.values(useSubscription('orgs')).sort((a, b) => a.name.localeCompare(b.name))
  const selectedId = useSubscription('selected-org-id')
  const totals = useSubscription('org-total-notifications')
  return (
    <TopNavPage title={null}>
      <section id="orgs">
        <PageHeading>Switch Org</PageHeading>
        <SettingsGroup title="Your organisations">
          <ul>
            {orgs.map(({ id, name }) => (
              <li key={id} className={id === selectedId ? 'active' : undefined}>
                <SettingsRow icon="business" label={toLabel(name)} onTap={() => dispatch('select-org', id)}>
                  <Badge count={totals[id] ?? 0} />
                  {id === selectedId ? <Icon name="check" label="selected" /> : <Icon name="chevron_right" />}
                </SettingsRow>
              </li>
            ))}
          </ul>
        </SettingsGroup>
      </section>
    </TopNavPage>
  )
}
