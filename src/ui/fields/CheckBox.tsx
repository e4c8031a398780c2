// A line with a label and a box, a switch or a radio button at its end.
import type { ReactNode } from 'react'
import { Icon } from '../Icon'
import { SettingLabel } from '../SettingsRow'
import { useCorrection } from './useCorrection'

interface Props {
  icon?: string
  label: ReactNode
  hint?: ReactNode
  checked: boolean
  disabled?: boolean
  onChange: (checked: boolean) => void
}

/**
 * A switch turns something on or off: at once in the settings, with the rest of the form in an editor. A box chooses
 * among several things, such as people or options.
 */
export function CheckBox({ isSwitch, ...props }: Props & { isSwitch?: boolean }) {
  return <Choice {...props} type="checkbox" {...(isSwitch && { className: 'switch', role: 'switch' })} />
}

/** Radio buttons with the same `name` form a group. */
export function RadioButton(props: Props & { name: string }) {
  return <Choice {...props} type="radio" />
}

function Choice({ icon, label, hint, onChange, ...input }: Props & { type: string }) {
  const correct = useCorrection()
  return (
    <label className="choice">
      {icon && <Icon name={icon} />}
      <SettingLabel label={label} hint={hint} />
      <input
        {...input}
        onChange={(event) => {
          onChange(event.currentTarget.checked)
          correct()
        }}
      />
    </label>
  )
}
