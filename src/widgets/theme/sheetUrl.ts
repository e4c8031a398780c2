// Where the service has an org's style sheet.
import type { Org } from '../../model/people/org'
import { getThemedStylesPath } from '../../model/people/orgConfig'
import { hasScheme } from '../../model/text/links'

/** Not the device's files, nor other apps. */
export const isOnTheWeb = (address: string) => !hasScheme(address) || /^(https?:|data:image\/)/i.test(address)

export function findSheetUrl(org: Org | null | undefined): string | undefined {
  const { theme, dynamic_resource_url: base } = org ?? {}
  return theme && base && isOnTheWeb(base) ? getThemedStylesPath(base) : undefined
}
