// A person's registered devices and addresses, with the fields that add another address.
import type { ReactNode } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { RegisteredSignIn } from '../../model/people/user'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'
import { Button, IconButton } from '../../ui/Button'
import { EmptyList } from '../../ui/EmptyState'
import { TextField } from '../../ui/fields/TextField'
import { SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { type Channel, channels, type DevicesView, describeAttempt, isRegistering } from './channels'
import './deviceList.css'

/**
 * The pair is spread into the arguments of the events below, so its order matters.
 */
type Whose = readonly [orgId: Uuid, userId: Uuid]

/**
 * Keyed by a device's `authtype`, not by `Channel`: text messages are 'sms' here but "phone"
 * there. Other types fall back to the phone icon.
 */
const icons: Record<string, string> = { email: 'mail', sms: 'sms' }

export function DeviceList({ title, explanation }: { title: string; explanation?: ReactNode }) {
  const orgId = useSubscription('selected-org-id')
  const view = useSubscription('manage-devices/view')
  // Every event sent from here needs both ids, so nothing is drawn until both are known.
  if (!orgId || !view?.userId) return null
  // `as const` keeps this a tuple of two, which `Whose` requires and a plain array would not
  // satisfy.
  const whose = [orgId, view.userId] as const
  return (
    <SettingsGroup title={title}>
      {explanation && <p>{explanation}</p>}
      {view.authTokensInfo.map((device) => (
        <SettingsRow
          key={`${device.authtype} ${device.authaddr}`}
          icon={icons[device.authtype] ?? 'phone_iphone'}
          label={toLabel(device.authaddr)}
        >
          <IconButton icon="delete" label={`Remove ${device.authaddr}`} onTap={() => askToRemove(whose, device)} />
        </SettingsRow>
      ))}
      {view.authTokensInfo.length === 0 && (
        <EmptyList status={view.status} onRetry={() => dispatch('manage-devices/auth-tokens-info', ...whose)}>
          No devices or addresses are registered.
        </EmptyList>
      )}
      <AddressField whose={whose} view={view} channel="email" />
      <AddressField whose={whose} view={view} channel="phone" />
    </SettingsGroup>
  )
}

/**
 * Nothing is removed here. The dialog receives the delete event as `ok`, with a list of one entry
 * that holds just the type and address of the record.
 */
function askToRemove(whose: Whose, { authtype, authaddr }: RegisteredSignIn): void {
  dispatch('mg-webui.util.effects/confirmation-dialog', {
    title: 'Remove this device or address?',
    description: `Remove ${authaddr}? It can then no longer be used to log in.`,
    labels: { cancel: 'Cancel', confirm: 'Remove' },
    ok: ['manage-devices/delete-auth-tokens', ...whose, [{ authtype, authaddr }]],
  })
}

/**
 * The typed text lives in the view, and each change is sent there by `set-input`. The field itself
 * only takes an initial value, so its key comes from the view too: a new key makes React mount a
 * fresh field, which reads `view[input]` again. Without that, a change made to the view elsewhere
 * would not show in the field.
 */
function AddressField({ whose, view, channel }: { whose: Whose; view: DevicesView; channel: Channel }) {
  const { noun, fieldType, input, inputKey } = channels[channel]
  // An error takes the place of the hint, in the same paragraph.
  const { hint, error } = describeAttempt(view, channel)
  // Only the channel is sent, not the address, so `set-input` must have stored the text before
  // this runs. The Return key and the button share it.
  const register = () => dispatch('manage-devices/register', ...whose, channel)
  return (
    <div className="fields field-with-button">
      <TextField
        key={view[inputKey]}
        type={fieldType}
        label={`New ${noun}`}
        initialValue={view[input]}
        onChange={(text) => dispatch('manage-devices/set-input', ...whose, channel, text)}
        onReturn={register}
      />
      <Button aria-label={`Add ${noun}`} disabled={!view[input]} isBusy={isRegistering(view, channel)} onTap={register}>
        Add
      </Button>
      <p className={error ? 'field-error' : 'field-hint'} role="status">
        {error ?? hint}
      </p>
    </div>
  )
}
