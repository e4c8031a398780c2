// The line of a details page that reports a conversation or a post, once the user has confirmed.
import { dispatch } from '../../core/events'
import type { Uuid } from '../../model/schema'
import { Button } from '../../ui/Button'
import { SettingsRow } from '../../ui/SettingsRow'
import { conversationQuestion } from './reporting.events'

interface Props {
  orgId: Uuid
  id: Uuid
  question?: string
  /** For a page whose other lines have icons. */
  icon?: string
}

export function ReportRow({ orgId, id, question = conversationQuestion, ...look }: Props) {
  const ask = () =>
    dispatch('mg-webui.util.effects/flag-content-confirmation-dialog', {
      title: 'Report this conversation',
      description: question,
      ok: ['report-content', 'conversation', orgId, id],
    })
  return (
    <SettingsRow {...look} label="Report as offensive?">
      <Button icon="block" onTap={ask}>
        Flag
      </Button>
    </SettingsRow>
  )
}
