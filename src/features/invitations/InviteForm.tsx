// The form that sends an invitation to a phone number or an e-mail address.
import { dispatch } from '../../core/events'
import { Button } from '../../ui/Button'
import { Select } from '../../ui/fields/Select'
import { TextField } from '../../ui/fields/TextField'
import { Name } from '../../ui/Name'
import { SettingsGroup } from '../../ui/SettingsRow'
import { partFailureText, usePart } from '../../ui/usePart'
import type { Person } from '../../widgets/people/people.subscriptions'
import { defaultCountryCode, type InvitesView } from './invitations'

const tabs = {
  phone: { label: 'Mobile Phone', type: 'tel', placeholder: 'Enter mobile phone number' },
  email: { label: 'Email', type: 'email', placeholder: 'Enter email address' },
}

export function InviteForm({ view, person, name }: { view: InvitesView; person: Person; name: string }) {
  const whose = [person.org_id, person.user_id] as const
  const { type, placeholder } = tabs[view.activeTab]
  const send = () => dispatch('manage-invites/send-invite', ...whose)
  return (
    <SettingsGroup>
      {person.onboarded ? (
        <>
          <p>
            It looks like <Name>{name}</Name> is already using Tolvar.
          </p>
          <p>If they’re having trouble logging in you can send them another invitation to help them get connected.</p>
        </>
      ) : (
        <p>
          Invite <Name>{name}</Name> to start using Tolvar via text message or email.
        </p>
      )}
      <div className="fields">
        <div className="invite-tabs">
          {(['phone', 'email'] as const).map((tab) => (
            <Button
              key={tab}
              look="text"
              className={tab === view.activeTab ? 'active' : undefined}
              aria-pressed={tab === view.activeTab}
              onTap={() => dispatch('manage-invites/select-tab', ...whose, tab)}
            >
              {tabs[tab].label}
            </Button>
          ))}
        </div>
        {view.activeTab === 'phone' && (
          <CountrySelect
            value={view.countryCode ?? defaultCountryCode}
            onChange={(code) => dispatch('manage-invites/assoc-in-view', ...whose, 'countryCode', code)}
          />
        )}
        <TextField
          key={view.inputKey}
          type={type}
          label={placeholder}
          hidesLabel
          placeholder={placeholder}
          required
          autoComplete="off"
          initialValue={view.input}
          onChange={(text) => dispatch('manage-invites/assoc-in-view', ...whose, 'input', text)}
          onReturn={send}
        />
        <Button look="filled" isWide disabled={!view.input} isBusy={view.isSending} onTap={send}>
          Send Invite
        </Button>
      </div>
    </SettingsGroup>
  )
}

function CountrySelect(props: { value: string; onChange: (code: string) => void }) {
  const { part, hasFailed } = usePart(() => import('../../model/people/countries'))
  const options = part?.countries.map(([name, value, diallingCode]) => ({ value, label: `${name} +${diallingCode}` }))
  return (
    <Select
      label="Select the recipient's country"
      options={options ?? []}
      placeholder={props.value}
      error={hasFailed && partFailureText}
      {...props}
    />
  )
}
