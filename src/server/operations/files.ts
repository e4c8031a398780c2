// Uploading files, and listing the user's earlier uploads.
import { getState } from '../../core/store'
import { findChosenFile, forgetChosenFile } from '../../device/fileChooser.effects'
import { findShapeOfFile, findShapeOnPhone } from '../../device/pictureShape'
import { lostFile } from '../../model/api/failure'
import type { FilePageQuerySchema } from '../../model/api/files'
import { FileUploadsReplySchema, type StoredFile, UploadReplySchema } from '../../model/files/fileUpload'
import type { Infer, Uuid } from '../../model/schema'
import { type Path, path } from '../address'
import { ApiError } from '../apiError'
import { type DeviceFile, findCopyOfLost, uploadFromDevice } from '../deviceUpload'
import { one, pageIn } from '../replies'
import { request } from '../transport'
import { belowOrgUser, type InOrg, type OfOrgUser } from './params'

const uploadTimeoutMs = 60_000
/** A short break in the network, or a laptop that was closed, is not to cost the user the chosen file. */
const pausesMs = [2000, 8000]

/** `fileId` comes from the `chooseFiles` effect, and is good until the file is up. */
type Chosen = { fileId: Uuid }

async function uploadChosenFile(to: Path, fileId: Uuid): Promise<StoredFile> {
  const file = findChosenFile(fileId)
  if (!file) throw new ApiError('No such file was chosen', lostFile)
  const reply = await sendWithPauses((token) => uploadForm(to, file, token))
  forgetChosenFile(fileId)
  return { ...toStoredFile(reply), aspectRatio: await findShapeOfFile(file) }
}

function uploadForm(to: Path, file: File, token: string | undefined): Promise<unknown> {
  const body = new FormData()
  body.set('file', file)
  return request('POST', to, { body, token, timeout: uploadTimeoutMs })
}

async function uploadDeviceFile(to: Path, file: DeviceFile): Promise<StoredFile> {
  const reply = await sendWithPauses(async (token) => {
    const copy = await findCopyOfLost(file)
    return copy ? uploadForm(to, copy, token) : uploadFromDevice(to, file, token)
  })
  return { ...toStoredFile(reply), aspectRatio: await findShapeOnPhone(file) }
}

async function sendWithPauses(send: (token: string | undefined) => Promise<unknown>): Promise<unknown> {
  // Whoever signs in during a pause must not send it.
  const token = getState().user.authUser?.token
  for (const pause of pausesMs) {
    try {
      return await send(token)
    } catch (error) {
      if (!mayRepeat(error)) throw error
    }
    await new Promise((resolve) => setTimeout(resolve, pause))
  }
  return send(token)
}

/** After a minute without movement, the service may have the whole file and still be at work on it. */
function mayRepeat(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false
  // The phone's own transfers have no such limit: they end only when the line breaks.
  if (error.failure.kind === 'ajax') return error.failure.status === undefined
  return error.failure.kind === 'http' && error.failure.status === 0 && !error.failure.isStuck
}

/** A refusal counts the same whether it comes as a 422 or as a reason in a successful reply. */
function toStoredFile(answer: unknown): StoredFile {
  const reply = one(UploadReplySchema)(answer)
  if (typeof reply === 'string') return { path: reply }
  if ('uploaded-file-url' in reply) return { path: reply['uploaded-file-url'], thumbnailUrl: reply['thumbnail-url'] }
  throw new ApiError('The upload was refused', { kind: 'ajax', status: 422, responseJson: reply })
}

export const fileOperations = {
  'upload-file': ({ fileId, ...user }: OfOrgUser & Chosen) => uploadChosenFile(belowOrgUser(user, path`files`), fileId),

  'upload-private-file': ({ orgId, fileId }: InOrg & Chosen) =>
    uploadChosenFile(path`orgs/${orgId}/admin-console/upload`, fileId),

  'device-upload-file': ({ orgId, userId, ...file }: OfOrgUser & DeviceFile) =>
    uploadDeviceFile(belowOrgUser({ orgId, userId }, path`files`), file),

  'get-org-user-file-uploads': ({ limit, before, after, ...user }: OfOrgUser & Infer<typeof FilePageQuerySchema>) =>
    request('GET', belowOrgUser(user, path`file-uploads`), { query: { limit, before, after } }).then(
      pageIn('file-uploads', FileUploadsReplySchema),
    ),
}
