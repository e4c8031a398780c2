// The row of a recipient of any kind, and what a long list of them fetches as it is drawn.
import { dispatch } from '../../core/events'
import type { Recipient } from '../../model/groups/recipient'
import { GroupRow } from './GroupRow'
import { IntersectionRow } from './IntersectionRow'
import { PersonRow } from './PersonRow'
import type { RowOptions } from './RowParts'

/** The groups are left to whoever lists them: there are few, and their names sort the list. */
export function fetchRecipients(recipients: readonly Recipient[]): void {
  dispatch('people/fetch-shown', recipients)
}

export function RecipientRow({ recipient: [kind, value], ...options }: { recipient: Recipient } & RowOptions) {
  if (kind === 'user') return <PersonRow userId={value} {...options} />
  if (kind === 'group') return <GroupRow groupId={value} {...options} />
  return <IntersectionRow intersection={value} {...options} />
}
