// What a deployment decides, read from the page's meta tags so that one build serves them all.

type Setting =
  | 'api-url'
  | 'app-hosts'
  | 'dev-api-host'
  | 'dev-redirect-url'
  | 'build-platform'
  | 'embedding-origin'
  | 'sentry-dsn'
  | 'scripts-url'
  | 'support-email'
  | 'support-url'
  | 'login-help-url'
  | 'privacy-url'
  | 'ios-store-url'
  | 'android-store-url'
  | 'windows-store-url'
  | 'web-app-url'
  | 'youtube-host'
  | 'youtube-short-host'
  | 'vimeo-host'
  | 'giphy-host'
  | 'giphy-media-url'

export const appVersion = '2.8.9'
export const appBuild = `${appVersion}.0`

export function getSetting(name: Setting): string {
  return globalThis.document?.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content ?? ''
}

/** The address of a link that begins an e-mail to support. */
export function getSupportMailHref(subject: string, body?: string): string {
  const href = `mailto:${getSetting('support-email')}?subject=${encodeURIComponent(subject)}`
  return body ? `${href}&body=${encodeURIComponent(body)}` : href
}
