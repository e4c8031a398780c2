// Opens addresses outside the app: in one of the phone's browsers, through the embedding page, or in a new window.
import { onEffect } from '../core/events'
import { log } from '../core/log'
import { getState } from '../core/store'
import { isAppHref, isSafeHref, parseUrl, toFullAddress } from '../model/text/links'
import { getFacility, hasDeviceBridge } from './bridge'
import { postToParent } from './parentFrame.effects'
import { isAndroid, isIos } from './platform'

interface Link {
  /** Only http, https, mailto and tel addresses open. */
  url: string
  /** Off a phone the two are the same. */
  target: 'in-app-browser' | 'system-browser'
  /** For an address that the app has built itself. Any other is refused when it would sign somebody in. */
  maySignIn?: true
  /** On a phone the address may also have the scheme of another app. */
  mayOpenApp?: true
}

declare module '../core/events' {
  interface Effects {
    openLink: Link
  }
}

const toolbarOptions = [
  'toolbarposition=top',
  'toolbartranslucent=no',
  'toolbarcolor=#fefefe',
  'closebuttoncaption=‹ Tolvar',
  'closebuttoncolor=#ff4e00',
  'navigationbuttoncolor=#ff4e00',
]
const noAutoplay = 'mediaPlaybackRequiresUserAction=yes'
const androidOptions = ['location=yes', 'zoom=no', 'footer=no', 'lefttoright=yes', ...toolbarOptions, noAutoplay]
const iosOptions = [
  'location=no',
  'toolbar=yes',
  ...toolbarOptions,
  'usewkwebview=yes',
  noAutoplay,
  'allowInlineMediaPlayback=yes',
  'keyboardDisplayRequiresUserAction=no',
]

function findInAppOptions(): string | undefined {
  if (isAndroid()) return androidOptions.join()
  return isIos() ? iosOptions.join() : undefined
}

/** The path and query of an address may hold a secret, such as a tolkapp's single sign-on. */
export function describeAddress(address: string): string {
  const url = parseUrl(address)
  if (!url) return 'an address that cannot be read'
  return url.host === '' ? url.protocol : `${url.protocol}//${url.host}`
}

export function openLink({ url: address, target, maySignIn, mayOpenApp }: Link): void {
  const url = toFullAddress(address)
  const opensApp = mayOpenApp && hasDeviceBridge() && isAppHref(url)
  const canOpen = opensApp || (/^(https?|mailto|tel):/i.test(url) && (maySignIn || isSafeHref(url)))
  log.info(canOpen ? 'opening a link:' : 'refusing a link:', target, describeAddress(url))
  if (!canOpen) return

  if (!hasDeviceBridge()) openFromPage(url)
  else if (opensApp || target === 'system-browser') getFacility('inAppBrowser').open(url, '_system')
  else getFacility('inAppBrowser').open(url, '_blank', findInAppOptions())
}

function openFromPage(url: string): void {
  const isLeftToParent = getState().platform.tolvarLite && postToParent(['tolvar/open-url', { url }])
  if (!isLeftToParent) window.open(url, '_blank', 'noopener,noreferrer')
}

/** Views draw plain links with target="_blank". A phone's web view cannot follow those, and a lite frame must not. */
export function takeOverExternalLinks(): void {
  const onClick = (event: MouseEvent) => {
    if (!hasDeviceBridge() && !getState().platform.tolvarLite) return
    const link = event.target instanceof Element ? event.target.closest('a[href][target="_blank"]') : null
    if (!(link instanceof HTMLAnchorElement)) return
    event.preventDefault()
    // The view that drew the link has checked it, as it must for a browser.
    openLink({ url: link.href, target: 'system-browser', maySignIn: true })
  }
  // While capturing, because a link stops its click from reaching the row around it.
  document.addEventListener('click', onClick, { capture: true })
}

onEffect('openLink', openLink)
