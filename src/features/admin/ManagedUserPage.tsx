// What an administrator can change about one person's account.
import { useLayoutEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { read } from '../../core/subscriptions'
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName } from '../../model/people/names'
import type { OrgUser } from '../../model/people/orgUser'
import { findBroadcastOnlyMessage, isBroadcastOnly } from '../../model/people/reach'
import { hasPermission } from '../../model/permissions/check'
import { permissionKeys } from '../../model/permissions/keys'
import type { Uuid } from '../../model/schema'
import { Button } from '../../ui/Button'
import { CheckBox } from '../../ui/fields/CheckBox'
import { TextField } from '../../ui/fields/TextField'
import { SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { DeviceList } from '../../widgets/devices/DeviceList'
import { EditorHeader } from '../../widgets/frames/EditorHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'

const save = () => dispatch('admin-console/save-managed-user')
const messageLabel = 'Message to display in 1-to-1s with other users'

export function ManagedUserPage() {
  const { orgUser: user, isSaving = false } = useSubscription('admin-console/manage-user') ?? {}
  return (
    <SlideNavPage header={<EditorHeader title="Manage Users" cancelLabel="Back" isSaving={isSaving} onSave={save} />}>
      <section>{user && <Account user={user} />}</section>
    </SlideNavPage>
  )
}

function Account({ user }: { user: OrgUser }) {
  const { org_id, user_id } = user
  const viewer = useSubscription('auth-org-user-profile')
  const message = findBroadcastOnlyMessage(user)
  const isBusy = useSubscription('awaited?', user_id)
  const field = useRef<HTMLInputElement>(null)

  // The reply to a save or to unredacting may bring another message.
  useLayoutEffect(() => {
    if (field.current && field.current !== document.activeElement) field.current.value = message ?? ''
  }, [message])

  return (
    <>
      <SettingsGroup title="Name">
        <p dir="auto" translate="no">
          {findDisplayName(user)}
        </p>
      </SettingsGroup>
      <Devices userId={user_id} />
      <SettingsGroup title="Broadcast Only">
        <CheckBox
          label="Broadcast Only"
          checked={isBroadcastOnly(user)}
          onChange={() => dispatch('admin-console/toggle-broadcast-only-user')}
        />
        <div className="fields field-with-button">
          <TextField
            element={field}
            label={messageLabel}
            placeholder={messageLabel}
            required
            initialValue={message}
            onChange={(text) => dispatch('admin-console/assoc-user-broadcast-only-msg', text)}
            onReturn={save}
          />
          <Button disabled={!message} onTap={save}>
            Save
          </Button>
        </div>
      </SettingsGroup>
      <SettingsGroup title="Notifications">
        <CheckBox
          label="Mute Auto-Tolks"
          checked={!!user.mute['auto-tolk']}
          onChange={() => dispatch('admin-console/toggle-mute-for-user', 'auto-tolk')}
        />
      </SettingsGroup>
      {viewer && hasPermission(viewer, permissionKeys.redactUsers) && (
        <SettingsGroup title="Unredact User">
          {user.redacted ? (
            <SettingsRow
              label="unredact user"
              isBusy={isBusy}
              onTap={() => dispatch('admin-console/unredact-org-user', org_id, user_id)}
            />
          ) : (
            <p>(user is not redacted)</p>
          )}
        </SettingsGroup>
      )}
      <SettingsGroup title="Reset password">
        <SettingsRow
          label="reset password"
          isBusy={isBusy}
          onTap={() => dispatch('admin-console/reset-org-user-password', org_id, user_id)}
        />
      </SettingsGroup>
    </>
  )
}

/** All pages share one list of devices, and a page that covered this one may have filled it with somebody else's. */
function Devices({ userId }: { userId: Uuid }) {
  const isTheirs = useSubscription('manage-devices/view')?.userId === userId
  useLayoutEffect(() => {
    if (read('manage-devices/view')?.userId !== userId) dispatch('manage-devices/manage-devices', userId, true)
  }, [userId])
  return isTheirs ? <DeviceList title="Manage devices" /> : null
}
