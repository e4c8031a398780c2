// The simulated device's camera, picker, video tools, transfers and photo viewer. Their files are those of files.ts.
import { simulate } from './simulator'

declare module './simulator' {
  interface DeviceSettings {
    /** The URLs of the `files` that the user takes, records or picks next. Without any, the user cancels. */
    picks?: string[]
  }
}

/** One red pixel. */
export const pictureDataUrl =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg=='

export const media = [
  simulate('camera', ({ settings, answer }) => ({
    sources: { library: 0, camera: 1 },
    destinations: { fileUrl: 1 },
    media: { picture: 0, video: 1 },
    encodings: { jpeg: 0 },
    getPicture: (ok, fail) => answer(ok, fail, () => settings.picks?.[0] ?? Promise.reject('cancelled')),
  })),

  simulate('imagePicker', ({ settings, answer }) => ({
    getPictures: (ok, fail) => answer(ok, fail, () => settings.picks ?? Promise.reject('cancelled')),
  })),

  simulate('mediaCapture', ({ settings, answer }) => ({
    captureVideo: (ok, fail) =>
      answer(ok, fail, () => settings.picks?.map((fullPath) => ({ fullPath })) ?? Promise.reject({ code: 3 })),
  })),

  simulate('videoEditor', ({ answer }) => {
    function store(name: string, content: string): string {
      localStorage.setItem(`file:///app/cache/${name}`, content)
      return `file:///app/cache/${name}`
    }
    const still = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg"><circle r="99"/></svg>')}`
    return {
      fileTypes: { mpeg4: 1 },
      optimizeForNetwork: { yes: 1 },
      transcodeVideo: (ok, fail, { outputFileName }) => answer(ok, fail, () => store(`${outputFileName}.mp4`, 'small')),
      createThumbnail: (ok, fail, { outputFileName }) => answer(ok, fail, () => store(`${outputFileName}.jpg`, still)),
    }
  }),

  // Transfers really go over the network.
  simulate('fileTransfer', ({ settings, answer }) => {
    async function read(fileUrl: string): Promise<Blob> {
      const content = localStorage.getItem(fileUrl) ?? settings.files?.[fileUrl]
      if (content === undefined) throw { code: 1, source: fileUrl }
      return content.startsWith('data:') ? (await fetch(content)).blob() : new Blob([content])
    }

    async function transfer(url: string, init: RequestInit): Promise<Response> {
      const response = await fetch(url, init).catch((error) => Promise.reject({ code: 3, exception: String(error) }))
      if (!response.ok) throw { code: 1, target: url, httpStatus: response.status, body: await response.text() }
      return response
    }

    async function toContent(response: Response): Promise<string> {
      const type = response.headers.get('content-type') ?? ''
      if (type.startsWith('text/')) return response.text()
      const bytes = Array.from(new Uint8Array(await response.arrayBuffer()), (byte) => String.fromCharCode(byte))
      return `data:${type};base64,${btoa(bytes.join(''))}`
    }

    return {
      upload: (fileUrl, url, ok, fail, { fileKey, fileName = 'file', mimeType, headers, params }) =>
        answer(
          ok,
          (failure) => fail(Object(failure)),
          async () => {
            const body = new FormData()
            body.set(fileKey, new File([await read(fileUrl)], fileName, { type: mimeType }))
            for (const [name, value] of Object.entries(params)) body.set(name, value)
            return (await transfer(url, { method: 'POST', headers, body })).text()
          },
        ),

      download(url, fileUrl, ok, fail) {
        const controller = new AbortController()
        const { signal } = controller
        const save = async () => localStorage.setItem(fileUrl, await toContent(await transfer(url, { signal })))
        signal.addEventListener('abort', () => fail({ code: 4 }))
        answer(ok, (failure) => signal.aborted || fail(Object(failure)), save)
        return { abort: () => controller.abort() }
      },
    }
  }),

  simulate('photoViewer', () => ({ show() {} })),
]
