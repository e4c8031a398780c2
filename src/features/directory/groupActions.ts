// The directory's own buttons on a group's page: whoever may edit groups edits, and everybody else may flag.
import { read } from '../../core/subscriptions'
import { canEditGroups } from '../../model/people/rights'
import { defineGroupAction } from '../../widgets/people/actions.subscriptions'

defineGroupAction(
  'edit',
  ({ org_id, id }, viewer) =>
    canEditGroups(viewer) && {
      label: 'Edit',
      icon: 'edit',
      event: ['mg-webui.views.directory.group.show/edit-group', org_id, id],
    },
)

defineGroupAction(
  'flag',
  ({ org_id, id }, viewer) =>
    !canEditGroups(viewer) && {
      label: 'Flag',
      icon: 'flag',
      event: [
        'mg-webui.util.effects/flag-content-confirmation-dialog',
        {
          title: 'Flag this group',
          description: 'Do you want to report this group? We will notify someone from our team to have a look.',
          ok: ['report-content', 'group', org_id, id],
        },
      ],
      isBusy: read('awaited?', 'report-content'),
    },
)
