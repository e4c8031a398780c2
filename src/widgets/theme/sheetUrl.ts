// Where an org's own look comes from: its logo and its style sheet.
import type { Org } from '../../model/people/org'
import { getThemedStylesPath } from '../../model/people/orgConfig'
import { hasScheme, locateSitePath } from '../../model/text/links'

/** Undefined for the device's files, and for other apps. */
export function findWebAddress(address: string): string | undefined {
  return !hasScheme(address) || /^(https?:|data:image\/)/i.test(address) ? locateSitePath(address) : undefined
}

export function findSheetUrl(org: Org | null | undefined): string | undefined {
  const base = org?.theme && org.dynamic_resource_url && findWebAddress(org.dynamic_resource_url)
  return base ? getThemedStylesPath(base) : undefined
}
