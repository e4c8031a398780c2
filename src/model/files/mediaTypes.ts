// The kinds of file that can be attached, by MIME type and by extension.

/** The preferred extension comes first. */
const extensionsByMimeType = {
  'image/gif': ['gif', 'GIF'],
  'image/png': ['png', 'PNG'],
  'image/jpeg': ['jpeg', 'jpg', 'JPEG', 'JPG'],
  'video/quicktime': ['mov', 'MOV'],
  'video/mp4': ['mp4', 'MP4'],
  'application/vnd.ms-excel': ['xls', 'XLS'],
  'application/pdf': ['pdf', 'PDF'],
  'text/csv': ['csv', 'CSV'],
  'text/plain': ['txt', 'TXT'],
} as const

export type MimeType = keyof typeof extensionsByMimeType

export const imageTypes: readonly MimeType[] = ['image/gif', 'image/png', 'image/jpeg']
export const videoTypes: readonly MimeType[] = ['video/quicktime', 'video/mp4']
export const documentTypes: readonly MimeType[] = ['application/vnd.ms-excel', 'application/pdf', 'text/csv']

export function isKnownMimeType(text: string): text is MimeType {
  return Object.hasOwn(extensionsByMimeType, text)
}

export function getPreferredExtension(mimeType: MimeType): string {
  return extensionsByMimeType[mimeType][0]
}

export function findMimeType(extension: string): MimeType | undefined {
  return Object.keys(extensionsByMimeType)
    .filter(isKnownMimeType)
    .find((mimeType) => extensionsByMimeType[mimeType].some((known) => known === extension))
}

/** The `accept` attribute of a file input. */
export function getAcceptedTypes(...kinds: (readonly MimeType[])[]): string {
  return kinds.flat().join(',')
}
