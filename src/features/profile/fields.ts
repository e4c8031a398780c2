// The texts of a profile that can be edited, each on a page of its own.
import type { profileFields } from '../../model/people/orgUserChange'
import type { OrgState } from '../../state/org/orgState'

export type Editor = OrgState['editProfileView']
type PasswordKey = keyof Editor['passwords']
/** Only `profileFields` are saved. */
type TextKey = Exclude<(typeof profileFields)[number], 'profile_pic_url'>
export type FieldKey = TextKey | PasswordKey

export const fields: Record<FieldKey, { label: string; placeholder?: string }> = {
  name: { label: 'Name' },
  username: { label: '@username' },
  profile_text: { label: 'About', placeholder: 'Describe yourself...' },
  password: { label: 'New', placeholder: 'Type new password' },
  password_confirmation: { label: 'Confirm', placeholder: 'Type new password again' },
}

export function isFieldKey(key: string | null | undefined): key is FieldKey {
  return Object.hasOwn(fields, key ?? '')
}

export function isPasswordKey(key: FieldKey): key is PasswordKey {
  return key === 'password' || key === 'password_confirmation'
}

/** A person without a name of their own starts from the one that the org manages. */
export function getFieldText({ profile, passwords }: Editor, key: FieldKey): string {
  if (isPasswordKey(key)) return passwords[key]
  return profile?.[key] || (key === 'name' && profile?.managed_name) || ''
}

export function doPasswordsMatch({ passwords }: Editor): boolean {
  return passwords.password === passwords.password_confirmation
}
