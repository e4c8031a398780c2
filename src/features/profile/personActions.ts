// The profile's own buttons on a person's page.
import { read } from '../../core/subscriptions'
import { canStartPrivateChat } from '../../model/people/reach'
import { canEditProfile, canRedact } from '../../model/people/rights'
import { definePersonAction } from '../../widgets/people/actions.subscriptions'

definePersonAction('chat', (person, viewer) => ({
  label: 'Start Tolk',
  icon: 'question_answer',
  event: canStartPrivateChat(viewer, person)
    ? ['show-private-conversation', person.org_id, viewer.user_id, person.user_id]
    : null,
  isBusy: read('awaited?', person.user_id),
}))

definePersonAction(
  'edit',
  (person, viewer) =>
    canEditProfile(viewer, person) && {
      label: 'Edit',
      icon: 'edit',
      event: ['mg-webui.views.profile/start-sudo-edit-profile', person.org_id, person.user_id],
    },
)

definePersonAction(
  'flag',
  ({ org_id, user_id }, viewer) =>
    user_id !== viewer.user_id && {
      label: 'Flag',
      icon: 'flag',
      event: [
        'mg-webui.util.effects/flag-content-confirmation-dialog',
        {
          title: 'Flag this profile',
          description: 'Do you want to report this profile? We will notify someone from our team to have a look.',
          ok: ['report-content', 'org-user', org_id, user_id],
        },
      ],
      isBusy: read('awaited?', 'report-content'),
    },
)

definePersonAction(
  'redact',
  (person, viewer) =>
    canRedact(viewer, person) && {
      label: 'Redact',
      icon: 'block',
      event: [
        'mg-webui.util.effects/confirmation-dialog',
        {
          title: 'Redact this user',
          description: 'Redacting a user will prevent them from using Tolvar and lock their profile.',
          labels: { cancel: 'Cancel', confirm: 'Redact' },
          ok: ['mg-webui.views.directory/redact-user', person.org_id, person.user_id],
        },
      ],
      isBusy: read('awaited?', 'redact-org-user'),
    },
)
