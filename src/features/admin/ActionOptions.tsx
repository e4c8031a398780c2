// The step of a bulk action that takes its CSV file and its options.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { CsvEncoding } from '../../model/admin/action'
import { Button } from '../../ui/Button'
import { CheckBox } from '../../ui/fields/CheckBox'
import { Select } from '../../ui/fields/Select'
import { SettingsGroup } from '../../ui/SettingsRow'
import { type CurrentAction, importOptions, isUploading } from './bulkActions'

const encodings: { value: CsvEncoding; label: string; hint: string }[] = [
  { value: 'auto', label: 'Auto', hint: 'Detect automatically' },
  { value: 'windows-1252', label: 'Windows 1252', hint: 'Windows-1252 code page' },
  { value: 'utf-8', label: 'UTF-8', hint: 'UTF-8' },
  { value: 'utf-16', label: 'UTF-16', hint: 'UTF-16' },
]

const setOptions = 'admin-console/set-current-action-val'

export function ActionOptions({ current }: { current: CurrentAction }) {
  const { action, encoding = 'auto' } = current
  return (
    <>
      <SettingsGroup title="Please upload a CSV file">
        <FileUploader current={current} />
      </SettingsGroup>
      <SettingsGroup title="Options">
        {action === 'import-org-users-from-csv' &&
          importOptions.map(({ key, label }) => (
            <CheckBox
              key={key}
              label={label}
              checked={!!current[key]}
              onChange={(isTicked) => dispatch(setOptions, { [key]: isTicked })}
            />
          ))}
        <div className="fields">
          <Select
            label="File encoding"
            name="encoding"
            hint={encodings.find(({ value }) => value === encoding)?.hint}
            options={encodings}
            value={encoding}
            onChange={(chosen) => dispatch(setOptions, { encoding: chosen })}
          />
        </div>
      </SettingsGroup>
      <SettingsGroup>{action === 'send-tolvar-invite' ? <InviteNote /> : <ImportNote />}</SettingsGroup>
    </>
  )
}

function FileUploader({ current }: { current: CurrentAction }) {
  if (useSubscription('device-bridge?')) return <p>CSV files can only be chosen in a browser.</p>
  return (
    <div className="fields">
      <Button icon="upload_file" onTap={() => dispatch('admin-console/choose-file')}>
        Choose file
      </Button>
      <p className="field-hint" role="status">
        {current.uploadFailure}
        {current.upload && `${current.upload.name}: `}
        {isUploading(current) ? 'uploading…' : current.fileUrl && 'file was uploaded'}
      </p>
    </div>
  )
}

function ImportNote() {
  return (
    <p>
      <i>Note:</i> Ideally the file was created by choosing the "Export CSV" action in the admin console.
    </p>
  )
}

function InviteNote() {
  return (
    <>
      <p>
        <i>Note:</i> The file should have <b>only</b> the following columns
      </p>
      <p>
        <b>employee-id, authaddr</b>
      </p>
      <p>Case and spelling matters. 'authaddr' should be an email address or a phone number</p>
    </>
  )
}
