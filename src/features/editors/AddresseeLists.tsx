// The administrators and the participants in the editor, with what has been added and removed since they were loaded.
import { memo } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { ConversationAddresseeRole } from '../../model/conversations/kinds'
import type {
  ConversationEditor,
  EditedConversationAddressee,
  ExistingConversationEditor,
} from '../../state/org/conversationEditor'
import { Button, IconButton } from '../../ui/Button'
import { classNames } from '../../ui/classNames'
import { ManyRows } from '../../ui/ManyRows'
import { SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { Spinner } from '../../ui/Spinner'
import { isOpener } from '../../widgets/navigation/placeInPage'
import { PersonRow } from '../../widgets/people/PersonRow'
import { fetchRecipients, RecipientRow } from '../../widgets/people/RecipientRow'
import { getRecipient, isAdded, isRemoved } from './addressees'

const lists = {
  admin: { title: 'Administrators', add: 'Add Admin(s)', event: 'conversation-editor/select-admins' },
  participant: { title: 'Participants', add: 'Add Participant(s)', event: 'conversation-editor/select-participants' },
} as const

export function AddresseeLists({ editor }: { editor: ConversationEditor }) {
  return (
    <>
      <List editor={editor} of="admin" />
      <List editor={editor} of="participant" />
    </>
  )
}

function List({ editor, of: role }: { editor: ConversationEditor; of: ConversationAddresseeRole }) {
  const { title, add, event } = lists[role]
  const creatorId = useSubscription('conversation-editor/creator-id')
  const isPreview = editor.activity === 'preview'
  return (
    <SettingsGroup title={title}>
      <ul className="list-group">
        {role === 'admin' && creatorId && (
          <PersonRow
            userId={creatorId}
            onTap={isPreview ? undefined : null}
            action={<span className="row-label">Owner</span>}
          />
        )}
        <Rows of={role} isPreview={isPreview} />
      </ul>
      {editor.activity !== 'create' && !editor.fetchedAddressees && <Pending {...editor} />}
      {!isPreview && editor.fetchedAddressees && (
        <div className="editor-block">
          <Button icon="person_add" onTap={() => dispatch(event)}>
            {add}
          </Button>
        </div>
      )}
    </SettingsGroup>
  )
}

// Each letter of the title changes the editor. It must not run the rows, of which there may be thousands.
const Rows = memo(({ of: role, isPreview }: { of: ConversationAddresseeRole; isPreview: boolean }) => (
  <ManyRows
    items={useSubscription('conversation-editor/addressees', role)}
    onDraw={fetchShown}
    isReturnedTo={(addressee) => isOpener(getRecipient(addressee)[1])}
  >
    {(addressee) => {
      const recipient = getRecipient(addressee)
      // A row is a link in the preview only: the pages behind it can open another editor, which would drop the changes.
      const options = isPreview ? { action: null } : getEditingOptions(addressee)
      return <RecipientRow key={String(recipient)} recipient={recipient} {...options} />
    }}
  </ManyRows>
))

function fetchShown(addressees: readonly EditedConversationAddressee[]): void {
  fetchRecipients(addressees.map(getRecipient))
}

function getEditingOptions(addressee: EditedConversationAddressee) {
  const recipient = getRecipient(addressee)
  const button = isRemoved(addressee)
    ? ({ icon: 'settings_backup_restore', label: 'Restore', event: 'conversation-editor/restore-addressee' } as const)
    : ({ icon: 'cancel', label: 'Remove', event: 'conversation-editor/revert-or-remove-addressee' } as const)
  return {
    onTap: null,
    className: classNames(isRemoved(addressee) && 'removed', isAdded(addressee) && 'inserted'),
    action: <IconButton icon={button.icon} label={button.label} onTap={() => dispatch(button.event, recipient)} />,
  }
}

function Pending({ orgId, id, hasFetchEnded }: ExistingConversationEditor) {
  return hasFetchEnded ? (
    <SettingsRow label="This could not be loaded.">
      <Button onTap={() => dispatch('conversation-editor/fetch-addressees', orgId, id)}>Try again</Button>
    </SettingsRow>
  ) : (
    <SettingsRow label="Retrieving…">
      <Spinner />
    </SettingsRow>
  )
}
