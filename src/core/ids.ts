// Random ids for what the client creates itself.

/** A version-4 uuid. `crypto.randomUUID` would not do: pages served over plain http lack it. */
export function newUuid(): string {
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => {
    const digit = Math.floor(Math.random() * 16)
    return (place === 'x' ? digit : 8 | (digit & 3)).toString(16)
  })
}
