// The files of the simulated device. They outlast a reload: each stands in local storage, under its URL.
// A text stands there as it is, and any other content as a data URL.
import { simulate } from './simulator'

declare module './simulator' {
  interface DeviceSettings {
    /** Files that were there before the app, such as the library's pictures, by URL. */
    files?: Record<string, string>
    /** A write stores half of its text, and fails. */
    isDiskFull?: boolean
    hasNoTempDirectory?: boolean
  }
}

export const dataDirectory = 'file:///app/data/'

export const files = simulate('files', ({ settings, answer }) => {
  function read(url: string): string {
    const content = localStorage.getItem(url) ?? settings.files?.[url]
    if (content === undefined) throw { code: 1 }
    return content
  }

  function write(url: string, content: string): void {
    localStorage.setItem(url, settings.isDiskFull ? content.slice(0, content.length / 2) : content)
    if (settings.isDiskFull) throw { code: 10 }
  }

  function remove(url: string): void {
    read(url)
    localStorage.removeItem(url)
  }

  function readBytes(url: string): Uint8Array {
    const content = read(url)
    if (!content.startsWith('data:')) return new TextEncoder().encode(content)
    return Uint8Array.from(atob(content.slice(content.indexOf(',') + 1)), (byte) => byte.charCodeAt(0))
  }

  function readAsDataUrl(url: string): string {
    if (read(url).startsWith('data:')) return read(url)
    return `data:text/plain;base64,${btoa(Array.from(readBytes(url), (byte) => String.fromCharCode(byte)).join(''))}`
  }

  function move(fromUrl: string, toUrl: string): void {
    localStorage.setItem(toUrl, read(fromUrl))
    remove(fromUrl)
  }

  return {
    dataDirectory: 'file:///app/data/',
    cacheDirectory: 'file:///app/cache/',
    tempDirectory: settings.hasNoTempDirectory ? null : 'file:///app/temp/',
    getSize: (url, ok, fail) => answer(ok, fail, () => readBytes(url).length),
    readAsText: (url, ok, fail) => answer(ok, fail, () => new TextDecoder().decode(readBytes(url))),
    readAsDataUrl: (url, ok, fail) => answer(ok, fail, () => readAsDataUrl(url)),
    write: (url, text, ok, fail) => answer(ok, fail, () => write(url, text)),
    copy: (fromUrl, toUrl, ok, fail) => answer(ok, fail, () => write(toUrl, read(fromUrl))),
    move: (fromUrl, toUrl, ok, fail) => answer(ok, fail, () => move(fromUrl, toUrl)),
    remove: (url, ok, fail) => answer(ok, fail, () => remove(url)),
  }
})
