// The shape of a picture that goes up: its width by its height. The message tells it, so that every reader's page can keep
// the right room until the picture is loaded.
import { readDataUrl } from './files'

const isPicture = (mimeType: string) => mimeType.startsWith('image/')

/** As people see it: browsers turn a photo by what its camera has noted. */
export async function findShape(pictureUrl: string): Promise<number | undefined> {
  const image = new Image()
  await new Promise((resolve) => {
    image.onload = resolve
    image.onerror = resolve
    image.src = pictureUrl
  })
  return image.naturalWidth / image.naturalHeight || undefined
}

export async function findShapeOfFile(file: File): Promise<number | undefined> {
  if (!isPicture(file.type)) return undefined
  const url = URL.createObjectURL(file)
  const shape = await findShape(url)
  URL.revokeObjectURL(url)
  return shape
}

interface PhoneFile {
  fileUrl: string
  dataUrl?: string | undefined
  contentType: string
}

/** The page can show a file of the phone only by its content. */
export async function findShapeOnPhone({ fileUrl, dataUrl, contentType }: PhoneFile): Promise<number | undefined> {
  if (!isPicture(contentType)) return undefined
  const content = dataUrl ?? (await readDataUrl(fileUrl).catch(() => undefined))
  return content ? findShape(content) : undefined
}
