// The lines of settings and details pages, and the titled groups that they stand in.
import type { ReactNode } from 'react'
import { classNames } from './classNames'
import { Icon } from './Icon'
import { Link } from './Link'
import './settingsRow.css'

interface Props {
  icon?: string
  label: ReactNode
  /** A quiet second line: the current value, or what the setting does. */
  hint?: ReactNode
  /** Makes the whole line a link. */
  onTap?: (() => void) | undefined
  /** What a tap has asked for is on its way. */
  isBusy?: boolean
  /** What stands at the end. A link without children gets an arrow there. */
  children?: ReactNode
}

export function SettingsRow({ icon, onTap, isBusy, children, ...texts }: Props) {
  const content = (
    <>
      {icon && <Icon name={icon} />}
      <SettingLabel {...texts} />
      {children ?? (onTap && <Icon name="chevron_right" />)}
    </>
  )
  return onTap ? (
    <Link className={classNames('settings-row', isBusy && 'pulse')} isBusy={isBusy} onTap={onTap}>
      {content}
    </Link>
  ) : (
    <div className="settings-row">{content}</div>
  )
}

export function SettingLabel({ label, hint }: Pick<Props, 'label' | 'hint'>) {
  return (
    <span className="setting-label">
      <span dir="auto">{label}</span> {hint && <small dir="auto">{hint}</small>}
    </span>
  )
}

interface GroupProps {
  title?: string
  className?: string | undefined
  children: ReactNode
}

export function SettingsGroup({ title, className, children }: GroupProps) {
  return (
    <div className={classNames('settings-group', className)}>
      {title && <h2>{title}</h2>}
      {children}
    </div>
  )
}

/** The heading of a page whose top bar shows the logo. */
export function PageHeading({ children }: { children: ReactNode }) {
  return (
    <h1 className="section-title" tabIndex={-1}>
      {children}
    </h1>
  )
}
