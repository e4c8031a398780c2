// A list item with actions. A swipe to the left slides its row aside to show them. For a mouse or the keyboard they are
// small, and stand on the row while it is pointed at or has the focus.
import { type CSSProperties, type PointerEvent, type ReactNode, useEffect, useState } from 'react'
import { publish, useTopic } from '../../core/bus'
import { classNames } from '../classNames'
import { describeByRow } from '../describeByRow'
import { Icon } from '../Icon'
import { useSwipe } from './useSwipe'
import './swipeRow.css'

declare module '../../core/bus' {
  interface Topics {
    'mg-webui.components.swipable.views/cancel+hide?': true
  }
}

export interface SwipeAction {
  label: string
  icon: string | readonly string[]
  onTap: () => void
}

interface Props {
  /** Lets the list find the row again after Back. */
  id?: string
  className?: string | undefined
  actions: readonly SwipeAction[]
  /** The width of the actions together. */
  revealPx?: number
  children: ReactNode
}

/** A swipe counts when it is longer than this. */
const thresholdPx = 50

const closeAll = () => publish('mg-webui.components.swipable.views/cancel+hide?', true)

/**
 * On a computer with a touch screen, a tap makes its row `:hover` before the click finds its target. The icons for the
 * mouse would then appear under the finger or the pen, and get that click. Icons in sight can be tapped.
 */
function notePointer({ pointerType, target, currentTarget }: PointerEvent) {
  if (target instanceof Element && target.closest('.swipe-action')) return
  currentTarget.toggleAttribute('data-touched', pointerType !== 'mouse')
}

export function SwipeRow({ id, className, actions, revealPx = 150, children }: Props) {
  const [isOpen, setOpen] = useState(false)
  useTopic('mg-webui.components.swipable.views/cancel+hide?', () => setOpen(false))
  const { distance, handlers } = useSwipe((moved) => (Math.abs(moved) > thresholdPx ? setOpen(moved < 0) : closeAll()))
  const offset = Math.min(0, (isOpen ? -revealPx : 0) + (distance ?? 0))

  return (
    <li
      className={classNames(
        'list-group-item swipe-to-reveal-container',
        actions.length > 0 && offset === 0 && 'closed',
        distance !== undefined && 'moving',
        className,
      )}
      style={{ '--reveal': `${revealPx}px` } as CSSProperties}
      data-id={id}
      onPointerOver={notePointer}
      {...(actions.length > 0 && handlers)}
    >
      <div className="swipe-to-reveal-content-wrapper" style={{ transform: offset ? `translateX(${offset}px)` : '' }}>
        {children}
      </div>
      <div className="swipe-to-reveal-revealed-content-wrapper">
        <Actions actions={actions} />
      </div>
    </li>
  )
}

/** The buttons are out of sight, and take as long to draw as the row itself. So they come a frame later. */
function Actions({ actions }: Pick<Props, 'actions'>) {
  const [isRowDrawn, setRowDrawn] = useState(false)
  useEffect(() => setRowDrawn(true), [])
  if (!isRowDrawn) return null
  return actions.map(({ label, icon, onTap }, position) => (
    <button
      // biome-ignore lint/suspicious/noArrayIndexKey: "Mute" turns into "Unmute" and must keep the focus
      key={position}
      ref={describeByRow}
      type="button"
      className="swipe-action"
      name={label}
      title={label}
      onClick={onTap}
    >
      <span>
        {[icon].flat().map((name) => (
          <Icon key={name} name={name} />
        ))}
      </span>
      {label}
    </button>
  ))
}
