// E-mail addresses, phone numbers and staff ids, as people type and paste them.

export function normalizeEmail(address: string): string {
  return address.trim().toLowerCase()
}

export function normalizePhone(number: string): string {
  return removeWhitespace(number).toLowerCase()
}

export function removeWhitespace(text: string): string {
  return text.replace(/\s/g, '')
}

/** Copied addresses and numbers may bring along unseen signs and special blanks. Real words need some of them. */
export function removeInvisible(address: string): string {
  return address.replace(/\p{Cf}/gu, '').replace(/\s/g, ' ')
}
