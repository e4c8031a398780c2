// What stands around every form control: its label, and a hint or an error below it.
import { type ReactNode, useId } from 'react'

export interface FieldProps {
  label: string
  /** Leaves the label to screen readers, for a control whose placeholder or surroundings say enough. */
  hidesLabel?: boolean
  hint?: ReactNode
  /** Takes the hint's place. */
  error?: string | false | null | undefined
  id?: string
  /** The start of the id that the control gets otherwise. Organisations' style sheets may select by it. */
  idPrefix?: string
}

interface ControlAttributes {
  id: string
  className: string
  'aria-invalid': boolean
  'aria-describedby': string | undefined
}

type Props = FieldProps & { children: (attributes: ControlAttributes) => ReactNode }

export function Field({ label, hidesLabel, hint, error, id: givenId, idPrefix = '', children }: Props) {
  const ownId = useId()
  const id = givenId ?? idPrefix + ownId
  const noteId = error || hint ? `${id}-note` : undefined
  return (
    <div className="field">
      <label className={hidesLabel ? 'visually-hidden' : 'field-label'} htmlFor={id}>
        {label}
      </label>
      {children({ id, className: 'form-control', 'aria-invalid': !!error, 'aria-describedby': noteId })}
      {noteId && (
        <p id={noteId} className={error ? 'field-error' : 'field-hint'} role={error ? 'alert' : undefined}>
          {error || hint}
        </p>
      )}
    </div>
  )
}
