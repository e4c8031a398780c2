// Tells people and groups without a picture apart: the same id always gets the same one of six colours.

export function getProfileColourClass(id: string): string {
  const sum = id.split('').reduce((total, unit) => total + unit.charCodeAt(0), 0)
  return `profile-col-${1 + (sum % 6)}`
}
