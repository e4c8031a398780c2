// The classes by which our style sheets and those of organisations colour people, groups and conversations.

/** Tells those without a picture apart: the same id always gets the same one of six colours. */
export function getProfileColourClass(id: string): string {
  const sum = id.split('').reduce((total, unit) => total + unit.charCodeAt(0), 0)
  return `profile-col-${1 + (sum % 6)}`
}

const typeColours: Partial<Record<string, string>> = {
  private: 'profile-col-6',
  poll: 'poll-background-col',
  shiftswap: 'shiftswap-background-col',
}

export function findTypeColourClass(conversationType: string): string | undefined {
  return typeColours[conversationType]
}
