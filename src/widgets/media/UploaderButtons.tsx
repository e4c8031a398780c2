// The two buttons of every uploader: the one that adds a file, and the one on a thumbnail that removes it.
import type { ReactNode } from 'react'
import { classNames } from '../../ui/classNames'
import { describeByField } from '../../ui/describeByRow'
import { Icon } from '../../ui/Icon'
import './uploader.css'

interface Props {
  label: string
  onTap: () => void
}

export function AddButton({
  label,
  onTap,
  isDisabled,
  className,
  children,
}: Props & { isDisabled?: boolean; className?: string | false; children?: ReactNode }) {
  return (
    <button
      ref={describeByField}
      type="button"
      className={classNames('fileinput-container', className)}
      aria-label={label}
      disabled={isDisabled}
      onClick={onTap}
    >
      <span className="fileinput-button">
        <Icon name="add_a_photo" />
      </span>
      {children}
    </button>
  )
}

export function RemoveButton({ label, onTap }: Props) {
  return (
    <button ref={describeByField} type="button" className="icon-button" aria-label={label} onClick={onTap}>
      <Icon name="cancel" />
    </button>
  )
}
