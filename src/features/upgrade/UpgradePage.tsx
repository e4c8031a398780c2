// Takes the place of every other page until the user updates, or chooses not to.
import { dispatch } from '../../core/events'
import { getSetting, getSupportMailHref } from '../../core/settings'
import { useSubscription } from '../../core/useSubscription'
import { Button } from '../../ui/Button'
import { ExternalLink } from '../../ui/ExternalLink'
import { Icon } from '../../ui/Icon'
import { StatusPage } from '../../widgets/frames/PageFrame'

export function UpgradePage() {
  const ending = useSubscription('can-skip-upgrade?') ? '.' : ' and continue conversing with your colleagues!'
  return (
    <StatusPage>
      <Icon name="cloud_download" />
      <h1 tabIndex={-1}>Please Update Tolvar!</h1>
      <p>A new version of Tolvar is available.</p>
      <UpgradeButton />
      <p>Update now to get the latest features, fixes, and improvements{ending}</p>
      <Button look="text" onTap={() => dispatch('mg-webui.views.page/do-not-upgrade-now')}>
        I want to continue without updating
      </Button>
    </StatusPage>
  )
}

function getUpgradeHref(platform: string | undefined): string {
  const hasStore = platform === 'ios' || platform === 'android' || platform === 'windows'
  return (hasStore && getSetting(`${platform}-store-url`)) || getSupportMailHref('Please upgrade our Tolvar web app')
}

function UpgradeButton() {
  const platform = useSubscription('platform')?.toLowerCase()
  return platform === 'browser' ? (
    <Button look="filled" onTap={() => dispatch('force-reload-app!')}>
      Reload Now!
    </Button>
  ) : (
    <ExternalLink className="button button-primary" href={getUpgradeHref(platform)}>
      Upgrade Now!
    </ExternalLink>
  )
}
