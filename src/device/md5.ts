// A file of its own, so that the hash library loads on demand: only a phone's downloads need it.
import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

export function getMd5Hex(text: string): string {
  return bytesToHex(md5(utf8ToBytes(text)))
}
