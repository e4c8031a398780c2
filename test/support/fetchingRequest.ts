// The browser's XMLHttpRequest, as far as the client uses it. Node.js has only `fetch`, which many tests replace.

export class FetchingRequest {
  readonly upload: { onprogress?: (event: { loaded: number; total: number }) => void } = {}
  onloadend?: () => void
  status = 0
  statusText = ''
  responseText = ''
  readonly #headers = new Headers()
  readonly #controller = new AbortController()
  #replyHeaders = new Headers()
  #method = ''
  #url = ''

  open(method: string, url: string): void {
    this.#method = method
    this.#url = url
  }

  setRequestHeader(name: string, value: string): void {
    this.#headers.set(name, value)
  }

  async send(body?: BodyInit): Promise<void> {
    const init = { method: this.#method, headers: this.#headers, body, signal: this.#controller.signal }
    try {
      const response = await fetch(this.#url, init as RequestInit)
      this.responseText = await response.text()
      this.#replyHeaders = response.headers
      this.statusText = response.statusText
      this.status = response.status
    } catch {
      // The status stays 0.
    }
    this.onloadend?.()
  }

  abort(): void {
    this.#controller.abort()
  }

  getAllResponseHeaders(): string {
    return [...this.#replyHeaders].map(([name, value]) => `${name}: ${value}\r\n`).join('')
  }
}
