// The row of tabs at the foot of the main pages.
import type { CSSProperties } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Badge } from '../../ui/Badge'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { Spinner } from '../../ui/Spinner'
import { useSideScrolling } from '../../ui/useSideScrolling'
import type { TabBarItem } from './tabs.subscriptions'
import './tabBar.css'

/** How wide a letter is on average, measured in its height. */
const letterWidth = 0.6

/** The biggest letters with which all names fit, measured in the bar's width. With more names than that, it scrolls. */
function getLetterSize(tabs: TabBarItem[]): number {
  // Between two names there is room for one more letter.
  const lengths = tabs.map(({ name, nameIcon }) => (nameIcon ? 1 : name.length) + 1)
  return Math.max(0.031, 1 / (lengths.reduce((sum, length) => sum + length, 0) * letterWidth))
}

export function TabBar() {
  const tabs = useSubscription('tab-bar-items')
  const isHidden = useSubscription('keyboard-showing')
  const { strip } = useSideScrolling<HTMLUListElement>()
  const style = { '--tabs': tabs.length, '--tab-letters': getLetterSize(tabs) } as CSSProperties
  return (
    <nav id="tab-bar" aria-label="Tabs" className={isHidden ? 'tab-bar-hidden' : undefined}>
      <ul ref={strip} className={`btn-cnt-${tabs.length}`} style={style}>
        {tabs.map((tab) => (
          <Tab key={tab.id} {...tab} />
        ))}
      </ul>
    </nav>
  )
}

function Tab({ name, nameIcon, icon, iconClass, isActive, event, badge, hasWarning, isBusy }: TabBarItem) {
  const symbol = icon ? <Icon name={icon} /> : <i className={iconClass} aria-hidden />
  return (
    <li className={isActive ? 'active' : undefined}>
      <Link aria-current={isActive ? 'page' : undefined} isBusy={isBusy} onTap={() => dispatch('editors/leave', event)}>
        {isBusy ? <Spinner /> : symbol}
        <span className="tab-name">{nameIcon ? <Icon name={nameIcon} label={name} /> : name}</span>
        {hasWarning ? (
          <Icon name="warning" className="warning-mark" label="something was not sent" />
        ) : (
          !isActive && <Badge {...badge} />
        )}
      </Link>
    </li>
  )
}
