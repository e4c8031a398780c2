// Labelled fields for a line of text and for several lines.
import type { InputHTMLAttributes, TextareaHTMLAttributes } from 'react'
import { Field, type FieldProps } from './Field'
import { type TextInputProps, useTextInput } from './useTextInput'

type Shared = 'name' | 'placeholder' | 'maxLength' | 'required' | 'disabled' | 'readOnly' | 'onFocus' | 'onBlur'
type OfLine = 'type' | 'autoComplete' | 'autoCapitalize' | 'inputMode' | 'enterKeyHint' | 'min' | 'max' | 'step'

type TextFieldProps = FieldProps &
  TextInputProps<HTMLInputElement> &
  Pick<InputHTMLAttributes<HTMLInputElement>, Shared | OfLine>

export function TextField(props: TextFieldProps) {
  // The names picked out here belong to `Field` and would otherwise end up as attributes of the
  // input. `id` may stay in the rest, since `control` brings the final one.
  const { label, hidesLabel, hint, error, idPrefix, ...input } = useTextInput<HTMLInputElement, TextFieldProps>(props)
  // The order of the spreads matters: a given `type` replaces "text", and `control` comes last so
  // that the id is the one the label points to.
  return <Field {...props}>{(control) => <input type="text" {...input} {...control} />}</Field>
}

type TextAreaProps = FieldProps &
  TextInputProps<HTMLTextAreaElement> &
  Pick<TextareaHTMLAttributes<HTMLTextAreaElement>, Shared | 'rows'>

/** Grows with its text, where the browser can do that. */
export function TextArea(props: TextAreaProps) {
  const { label, hidesLabel, hint, error, idPrefix, ...input } = useTextInput<HTMLTextAreaElement, TextAreaProps>(props)
  // Three rows are the default, which a `rows` prop replaces.
  return <Field {...props}>{(control) => <textarea rows={3} {...input} {...control} />}</Field>
}
