// A labelled choice of one value from a list.
import { Field, type FieldProps } from './Field'
import { useCorrection } from './useCorrection'

interface Props<Value> extends FieldProps {
  options: readonly { value: Value; label: string }[]
  value: Value | null | undefined
  /** Shown while the value is none of the options. */
  placeholder?: string
  name?: string
  disabled?: boolean
  onChange: (value: Value) => void
}

export function Select<Value extends string | number>(props: Props<Value>) {
  const { options, value, placeholder, name, disabled, onChange } = props
  const correct = useCorrection()
  // A null or missing value, or one that has left the list, matches nothing, and the disabled
  // placeholder with the empty value is shown. The comparison is strict: the text "8" does not
  // match the number 8.
  const isChosen = options.some((option) => option.value === value)

  function choose(text: string) {
    // The browser hands back text, so the option is looked up by its text and its value passed on
    // in its own type: "9" gives the number 9.
    const chosen = options.find((option) => String(option.value) === text)
    if (chosen) onChange(chosen.value)
    // This runs after accepted choices too, because nothing here tells whether the owner of
    // `value` took the new one.
    correct()
  }

  return (
    <Field {...props}>
      {(control) => (
        <select
          {...control}
          name={name}
          disabled={disabled}
          value={isChosen ? String(value) : ''}
          onChange={(event) => choose(event.currentTarget.value)}
        >
          {!isChosen && (
            <option value="" disabled>
              {placeholder}
            </option>
          )}
          {options.map((option) => (
            <option key={`${option.value} ${option.label}`} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
      )}
    </Field>
  )
}
