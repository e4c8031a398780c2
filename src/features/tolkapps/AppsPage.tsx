// The grid of the org's tolkapps.
import { useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { isShowableUrl } from '../../model/files/storedFiles'
import { toLabel } from '../../model/text/display'
import { locateSitePath } from '../../model/text/links'
import type { TolkappParamsForClient } from '../../model/tolkapps/tolkapp'
import { EmptyState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { Spinner } from '../../ui/Spinner'
import { TopNavPage } from '../../widgets/frames/PageFrame'

export function AppsPage() {
  const apps = useSubscription('tolkapps/org-apps')
  return (
    <TopNavPage title="Apps">
      <section>
        {apps.length === 0 && <EmptyState icon="apps" title="No apps yet" />}
        <ul className="apps-grid">
          {apps.map((app) => (
            <Tile key={app.id} app={app} />
          ))}
        </ul>
      </section>
    </TopNavPage>
  )
}

function Tile({ app: { id, name, configuration } }: { app: TolkappParamsForClient }) {
  const [isIconBroken, setIconBroken] = useState(false)
  const isLaunching = useSubscription('awaited?', id)
  return (
    <li data-id={id}>
      <Link rel="external" className="app-tile" isBusy={isLaunching} onTap={() => dispatch('tolkapps/request-url', id)}>
        {isShowableUrl(configuration.icon) && !isIconBroken ? (
          <img src={locateSitePath(configuration.icon)} alt="" onError={() => setIconBroken(true)} />
        ) : (
          <Icon name="apps" />
        )}
        <span dir="auto">{toLabel(name)}</span>
        {isLaunching && <Spinner />}
      </Link>
    </li>
  )
}
