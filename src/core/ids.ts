// Uuids: telling one from other text, and making one.

const uuidPattern = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i

export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && uuidPattern.test(value)
}

/** A version-4 uuid. `crypto.randomUUID` would not do: pages served over plain http lack it. */
export function newUuid(): string {
  const randomBytes = crypto.getRandomValues(new Uint8Array(36))
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place, index) => {
    const digit = Number(randomBytes[index]) % 16
    return (place === 'x' ? digit : 8 | (digit & 3)).toString(16)
  })
}
