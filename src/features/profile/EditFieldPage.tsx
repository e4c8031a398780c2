// One text of a profile on a page of its own. Back keeps what was typed, Cancel drops it.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { TextArea, TextField } from '../../ui/fields/TextField'
import { BackLink, NavButton, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { type FieldKey, fields, getFieldText, isPasswordKey } from './fields'
import { useEditor } from './useEditor'

export function EditFieldPage() {
  const editor = useEditor()
  const key = useSubscription('mg-webui.views.directory.org-user.edit-profile/edit-field')
  if (!key) return <SlideNavPage header={<TitleNavHeader title="Edit profile" />}>{null}</SlideNavPage>
  const header = (
    <TitleNavHeader
      title={fields[key].label}
      back={<BackLink event={['mg-webui.views.directory.org-user.edit-profile/edit-field-done']} />}
      control={
        <NavButton onTap={() => dispatch('mg-webui.views.directory.org-user.edit-profile/edit-field-cancel')}>
          Cancel
        </NavButton>
      }
    />
  )
  return (
    <SlideNavPage header={header}>
      <section className="fields">
        <Input key={key} field={key} initialValue={getFieldText(editor, key)} />
      </section>
    </SlideNavPage>
  )
}

function Input({ field, initialValue }: { field: FieldKey; initialValue: string }) {
  const onChange = (text: string) => dispatch('mg-webui.views.profile/assoc-profile', { [field]: text })
  const props = { ...fields[field], hidesLabel: true, autoFocus: true, initialValue, onChange }
  if (field === 'profile_text') return <TextArea {...props} rows={5} />
  if (isPasswordKey(field)) return <TextField {...props} type="password" autoComplete="new-password" />
  return <TextField {...props} autoCapitalize={field === 'name' ? 'words' : 'none'} />
}
