// Buttons: with words, or with an icon alone.
import type { ButtonHTMLAttributes, MouseEvent } from 'react'
import { classNames } from './classNames'
import { describeByRow } from './describeByRow'
import { Icon } from './Icon'
import { Spinner } from './Spinner'

const looks = { outlined: 'button', filled: 'button button-primary', text: 'text-button', icon: 'icon-button' }

interface Props extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, 'onClick'> {
  /** A screen has one filled button at most. */
  look?: keyof typeof looks
  icon?: string
  isWide?: boolean
  /** Its request is under way: it ignores taps, but keeps the focus, which a disabled button would lose. */
  isBusy?: boolean
  onTap?: () => void
}

export function Button({ look = 'outlined', icon, isWide, isBusy, onTap, className, children, ...attributes }: Props) {
  function onClick(event: MouseEvent) {
    // The row or bubble around a button answers taps too.
    event.stopPropagation()
    if (isBusy) event.preventDefault()
    else onTap?.()
  }
  return (
    <button
      ref={describeByRow}
      type="button"
      aria-disabled={isBusy || undefined}
      {...attributes}
      className={classNames(looks[look], isWide && 'button-wide', attributes.disabled && 'disabled', className)}
      onClick={onClick}
    >
      {isBusy ? <Spinner /> : icon && <Icon name={icon} />}
      {children}
    </button>
  )
}

/** The tooltip is its name. Beside an `aria-label`, screen readers would read it out once more, as a description. */
export function IconButton({ label, ...props }: Omit<Props, 'look' | 'children'> & { icon: string; label: string }) {
  return <Button {...props} look="icon" title={label} />
}
