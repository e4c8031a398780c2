// The sheet of choices that lies over a page.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ContextMenuItem } from '../../state/contextMenu'
import { classNames } from '../../ui/classNames'
import { Icon } from '../../ui/Icon'
import { leaveOverlay, Overlay } from '../../ui/Overlay'
import { Notices } from '../notices/Notices'
import { drawPanel } from './panels'
import './contextMenu.css'

export function ContextMenu() {
  const menu = useSubscription('context-menu/available-data')
  if (!menu) return null
  return (
    <Overlay
      className="context-menu-root"
      label="Actions"
      onDismiss={() => dispatch('new-context-menu/do-action', null)}
    >
      <div id="context-menu">
        {menu.items.map((item) => (
          <Item key={getText(item)} {...item} />
        ))}
      </div>
      <Notices />
    </Overlay>
  )
}

const getText = ({ label }: ContextMenuItem) => (typeof label === 'string' ? label : label.text)

function Item(item: ContextMenuItem) {
  return item.panel ? <div>{drawPanel(item.panel)}</div> : <Choice {...item} />
}

function Choice(item: ContextMenuItem) {
  const { label, action, actions, disabled } = item
  function choose() {
    leaveOverlay()
    for (const event of action || !actions?.length ? [action] : actions) dispatch('new-context-menu/do-action', event)
  }
  return (
    <button
      type="button"
      className={classNames('context-menu-item', disabled && 'disabled')}
      disabled={disabled === true}
      onClick={choose}
    >
      {typeof label !== 'string' && <Icon name={label.icon} />}
      {getText(item)}
    </button>
  )
}
