// Fills in the links of a landing page. It imports nothing of the app, so that the app's script stays one file.
import { findLinks, type LandingPage } from './links'

const getSetting = (name: string) => document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content ?? ''

document.getElementById('incomplete')?.remove()

for (const link of document.querySelectorAll<HTMLAnchorElement>('a[data-setting]')) {
  const { setting = '', subject, body = '' } = link.dataset
  link.href = subject
    ? `mailto:${getSetting(setting)}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`
    : getSetting(setting)
}

document.getElementById('maker')?.append(`${getSetting('maker')} © ${new Date().getFullYear()}`)

const page = document.querySelector('main')?.dataset.page as LandingPage | undefined
const links = page && findLinks(page, location, getSetting)
if (links) {
  document.getElementById('force-login-button')?.setAttribute('href', links.app)
  document.getElementById('browser-login-link')?.setAttribute('href', links.browser)
}
document.getElementById(links ? 'has-token-message' : 'no-token-message')?.removeAttribute('hidden')
