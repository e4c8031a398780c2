// Opens addresses outside the app: in one of the phone's browsers, through the embedding page, or in a new window.
import { dispatch, onEffect } from '../core/events'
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

const openEmptyWindow = () => window.open('', '_blank')

/** Empty windows whose address is there now. */
const preparedWindows = new Set<Window>()

/**
 * For a link whose address comes with a reply: browsers let a page open a window only during a tap, so an empty one
 * opens now. Call the result when the reply is there. The link that its events open takes the window; with none, the
 * window closes.
 */
export function prepareWindow(): () => void {
  const opened = hasDeviceBridge() || getState().platform.tolvarLite ? null : openEmptyWindow()
  return () => {
    if (!opened) return
    preparedWindows.add(opened)
    // The events of a reply are handled before any timer runs.
    setTimeout(() => preparedWindows.delete(opened) && opened.close())
  }
}

function openFromPage(url: string): void {
  if (getState().platform.tolvarLite && postToParent(['tolvar/open-url', { url }])) return
  const [opened = openEmptyWindow()] = preparedWindows
  if (opened) {
    preparedWindows.delete(opened)
    leadTo(url, opened)
  } else dispatch('warn', { level: 'info', message: 'Your browser has blocked a new window.', href: url })
}

function leadTo(url: string, opened: Window): void {
  // Somebody who has closed the window no longer wants the page.
  if (opened.closed) return
  opened.opener = null
  // By a link in the window itself, because only a link can hold back the referrer.
  const link = opened.document.createElement('a')
  opened.document.body.append(Object.assign(link, { href: url, rel: 'noreferrer' }))
  link.click()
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
