// The row of tabs at the foot of the main pages.
import { dispatchNamed } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Badge } from '../../ui/Badge'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import './tabBar.css'

export function TabBar() {
  const tabs = useSubscription('tab-bar-items')
  const isHidden = useSubscription('keyboard-showing')
  return (
    <div id="tab-bar" className={isHidden ? 'tab-bar-hidden' : undefined}>
      <ul className={`btn-cnt-${tabs.length}`}>
        {tabs.map(({ id, name, icon, isActive, event, badge }) => (
          <li key={id} className={isActive ? 'active' : undefined}>
            <Link aria-current={isActive && 'page'} onTap={() => dispatchNamed(event)}>
              <Icon name={icon} />
              <span>{name}</span>
              {!isActive && <Badge {...badge} />}
            </Link>
          </li>
        ))}
      </ul>
    </div>
  )
}
