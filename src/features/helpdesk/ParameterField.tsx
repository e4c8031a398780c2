// The control for one parameter of a question, by the parameter's kind.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { getOptionLabel, toOptions } from '../../model/helpdesk/parameters'
import { type QuestionParameter, toText } from '../../model/helpdesk/questions'
import { toLabel } from '../../model/text/display'
import { CheckBox } from '../../ui/fields/CheckBox'
import { Select } from '../../ui/fields/Select'
import { TextArea, TextField } from '../../ui/fields/TextField'
import { OptionTree } from './OptionTree'

const noSelection = { value: 'NO_SELECTION', label: '-- Choose one --' }

export function ParameterField({ parameter }: { parameter: QuestionParameter }) {
  const { parameter_id: id, parameter_kind: kind, data } = parameter
  const values = useSubscription('helpdesk/current-params')
  const value = Object.hasOwn(values, id) ? values[id] : undefined
  const label = `${toLabel(parameter.hint || parameter.parameter_name) ?? ''}${parameter.mandatory ? ' *' : ''}`
  const set = (chosen: unknown) => dispatch('helpdesk/add-question-param', id, chosen)
  const setUnless = (nothing: string) => (text: string) =>
    text === nothing ? dispatch('helpdesk/remove-question-param', id) : set(text)

  switch (kind) {
    case 'hierarchy':
      return (
        <fieldset className="helpdesk-tree">
          <legend className="field-label">{label}</legend>
          <OptionTree options={toOptions(data)} value={value} onChoose={set} />
        </fieldset>
      )
    case 'list':
      return (
        <Select
          label={label}
          options={[
            noSelection,
            ...data.map((option) => ({ value: toText(option.id), label: getOptionLabel(option) })),
          ]}
          value={toText(value ?? noSelection.value)}
          onChange={setUnless(noSelection.value)}
        />
      )
    case 'boolean':
      return <CheckBox label={label} checked={value === true} onChange={set} />
    case 'text':
      return <TextArea label={label} rows={4} initialValue={toText(value ?? data ?? '')} onChange={setUnless('')} />
    default:
      return <TextField label={label} type={kind} initialValue={toText(value ?? '')} onChange={setUnless('')} />
  }
}
