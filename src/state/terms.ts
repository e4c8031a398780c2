// The terms of use: an org's own, or the default ones with its name in them.
import { getSetting } from '../core/settings'
import type { State } from '../core/store'

export const defaultTerms = `Welcome to Tolvar! Please note:

1. Whatever you post here is private to $ORG_NAME$. Using Tolvar is voluntary, but you must act responsibly and follow the social media, e-mail usage, internet and acceptable use policies of $ORG_NAME$. Signing out is your own responsibility.

2. Your use of Tolvar is subject to the licence agreement between its provider and $ORG_NAME$. The provider may process your data to deliver the service; that data belongs to $ORG_NAME$.

3. The provider keeps a disclosures policy on the very limited cases in which the security of the community is put before privacy. You can read it at $PRIVACY_URL$`

/** Undefined for an org whose own terms are blank, which asks nothing of its people. */
export function findTermsText(state: State): string | undefined {
  const { tandcs, name } = state.orgs[state.selectedOrgId ?? ''] ?? {}
  if (tandcs != null || !name) return tandcs?.trim() ? tandcs : undefined
  // Given as functions, because a replacement text gives "$&" and the like a meaning.
  return state.defaultTerms
    .replace('$PRIVACY_URL$', () => getSetting('privacy-url'))
    .replaceAll('$ORG_NAME$', () => name)
}
