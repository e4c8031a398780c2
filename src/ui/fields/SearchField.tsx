// The round field that filters a list, with a button that empties it.
import { useState } from 'react'
import { IconButton } from '../Button'
import { Icon } from '../Icon'
import { type TextInputProps, useTextInput } from './useTextInput'

interface Props extends TextInputProps<HTMLInputElement> {
  /** Its name for screen readers too. */
  placeholder: string
  id?: string
  /** Called instead of `onChange('')` when the button has emptied the field. */
  onClear?: () => void
}

export function SearchField({ onChange, onClear, ...props }: Props) {
  const [hasText, setHasText] = useState(!!props.initialValue)
  const input = useTextInput<HTMLInputElement, typeof props>({
    ...props,
    onChange: (text) => {
      setHasText(text !== '')
      onChange?.(text)
    },
  })

  function clear() {
    const field = input.ref.current
    if (!field) return
    field.value = ''
    field.focus()
    setHasText(false)
    if (onClear) onClear()
    else onChange?.('')
  }

  return (
    <div className="search-field">
      <input
        {...input}
        className="form-control"
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        aria-label={props.placeholder}
      />
      <Icon name="search" />
      {hasText && <IconButton icon="cancel" label="Clear" onTap={clear} />}
    </div>
  )
}
