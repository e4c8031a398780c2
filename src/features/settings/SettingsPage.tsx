// The page of the settings that are not about alerts.
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { wideBrowserViewFlag } from '../../model/featureFlags'
import { Button } from '../../ui/Button'
import { CheckBox } from '../../ui/fields/CheckBox'
import { SettingsGroup } from '../../ui/SettingsRow'
import { ClearBadges } from './ClearBadges'
import { SettingsFrame } from './SettingsFrame'

export function SettingsPage() {
  const isWide = useSubscription('app/wide-browser-view?')
  const isOnPhone = useSubscription('device-bridge?')
  const skipsOffline = useSubscription('skip-offline?')
  return (
    <SettingsFrame title="Settings">
      <SettingsGroup>
        <CheckBox
          isSwitch
          label="Wide Screen View"
          hint="Use full width of the screen on the browser or in landscape orientation"
          checked={isWide}
          onChange={saveWideView}
        />
      </SettingsGroup>
      <SettingsGroup title="Advanced">
        <ClearBadges />
        {isOnPhone && (
          <CheckBox
            isSwitch
            label="Offline mode"
            hint="Browse content which has already been downloaded"
            checked={!skipsOffline}
            onChange={() => dispatch('toggle-skip-offline')}
          />
        )}
        <div className="settings-row">
          <Button onTap={() => dispatch('push-view', 'diagnostics/app-db')}>Show app-db diagnostics</Button>
        </div>
      </SettingsGroup>
    </SettingsFrame>
  )
}

function saveWideView(isOn: boolean): void {
  const profile = read('auth-org-user-profile')
  if (!profile) return
  const { org_id, user_id } = profile
  const feature = { [wideBrowserViewFlag.flag]: isOn }
  dispatch('mg-webui.views.profile/update-profile', { org_id, user_id, feature })
}
