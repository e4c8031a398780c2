// The details of the open conversation: who can see it, archiving and reporting it, and its addressees.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Conversation } from '../../model/conversations/conversation'
import { isTimelineAddressed } from '../../model/conversations/kinds'
import { findTypeColourClass } from '../../ui/colours'
import { LoadFailure } from '../../ui/EmptyState'
import { CheckBox } from '../../ui/fields/CheckBox'
import { ManyRows } from '../../ui/ManyRows'
import { SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { Loading } from '../../ui/Spinner'
import { ConversationName } from '../../widgets/conversation/ConversationName'
import { LoadingRecord } from '../../widgets/frames/LoadingRecord'
import { NavButton, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { isOpener } from '../../widgets/navigation/placeInPage'
import { fetchRecipients, RecipientRow } from '../../widgets/people/RecipientRow'
import { ReportRow } from '../../widgets/reporting/ReportRow'

type Props = { conversation: Conversation }

export function DetailsPage() {
  const conversation = useSubscription('conversations/selected-conversation')
  return (
    <SlideNavPage
      header={
        <TitleNavHeader
          title={conversation ? <ConversationName id={conversation.id} /> : 'Details'}
          control={conversation && <Edit conversation={conversation} />}
        />
      }
    >
      <section id="conversation-detail-view">
        {conversation ? <Details conversation={conversation} /> : <LoadingRecord />}
      </section>
    </SlideNavPage>
  )
}

function Edit({ conversation }: Props) {
  const canEdit = useSubscription('conversations/auth-user-can-edit-conversation?', conversation.id)
  const isLoaded =
    !!useSubscription('org-conversation-addressees', conversation.id) || isTimelineAddressed(conversation)
  if (!canEdit) return null
  return (
    <NavButton disabled={!isLoaded} onTap={() => dispatch('conversations/edit-selected-conversation')}>
      Edit
    </NavButton>
  )
}

function Details({ conversation }: Props) {
  const archived = useSubscription('conversations/conversation-participant', conversation.id)?.archived === true
  const isOwn = useSubscription('auth-user-id') === conversation.creator_id
  const report = !isOwn && <ReportRow icon="flag" orgId={conversation.org_id} id={conversation.id} />
  const colour = findTypeColourClass(conversation.type)
  if (isTimelineAddressed(conversation)) return <SettingsGroup className={colour}>{report}</SettingsGroup>
  const isPublic = conversation.visibility === 'public'
  return (
    <>
      <SettingsGroup className={colour}>
        <SettingsRow
          icon={isPublic ? 'public' : 'lock'}
          label={isPublic ? 'Anyone can view this Tolk' : 'Only those listed below can view this Tolk'}
        />
        <CheckBox
          isSwitch
          icon="archive"
          label="Archive the tolk"
          checked={archived}
          onChange={() => dispatch('conversations/toggle-archive-tolk', conversation.id)}
        />
        {report}
      </SettingsGroup>
      <Addressees conversation={conversation} />
    </>
  )
}

function Addressees({ conversation: { org_id: orgId, id, type, creator_id: creatorId } }: Props) {
  const recipients = useSubscription('conversations/sorted-addressees', id)
  const hasFailed = useSubscription('conversations/addressees-failed?')
  const retry = () => dispatch('conversations/fetch-shown-addressees', orgId)
  return (
    <div id="conversation-addressees">
      <SettingsGroup title="Addressees">
        {type === 'shiftswap' && (
          <SettingsRow
            label=""
            hint="Includes all people qualified to sub for you, plus the managers who can confirm the sub"
          />
        )}
        {!recipients && (hasFailed ? <LoadFailure onRetry={retry} /> : <Loading />)}
        <ul className="list-group">
          <ManyRows items={recipients ?? []} onDraw={fetchRecipients} isReturnedTo={([, value]) => isOpener(value)}>
            {(recipient) => (
              <RecipientRow
                key={String(recipient)}
                recipient={recipient}
                action={recipient[1] === creatorId ? <span className="row-label">Owner</span> : undefined}
              />
            )}
          </ManyRows>
        </ul>
      </SettingsGroup>
    </div>
  )
}
