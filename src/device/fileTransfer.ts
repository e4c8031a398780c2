// The phone's facility that moves files between its storage and the network.
import type { OnSuccess } from './bridge'

export interface TransferError {
  code?: number
  source?: string
  target?: string
  /** Of the server's reply, when one came. */
  httpStatus?: number
  body?: string
  exception?: string
}

interface UploadOptions {
  fileKey: string
  fileName: string | undefined
  mimeType: string
  chunkedMode: boolean
  headers: Record<string, string>
  /** Further fields of the form. */
  params: Record<string, string>
}

type OnTransferError = (error: TransferError) => void

declare module './bridge' {
  interface Bridge {
    fileTransfer: {
      /** Posts a multipart form, and gives the text of the reply. */
      upload(fileUrl: string, url: string, ok: OnSuccess<string>, fail: OnTransferError, options: UploadOptions): void
      /** An aborted download fails. */
      download(url: string, fileUrl: string, ok: OnSuccess<unknown>, fail: OnTransferError): { abort(): void }
    }
  }
}
