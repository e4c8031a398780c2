// Links to the video and GIF services: finding one in a text, and the address of the player that shows it.
import { getSetting } from '../../core/settings'
import { parseUrl } from '../text/links'

type VideoService = 'youtube' | 'vimeo' | 'giphy'

const escapeDots = (host: string) => host.replaceAll('.', '\\.')

/**
 * What a link consists of. Words may touch it: Chinese ones, and others behind a comma, a dash or a full stop. A full stop is
 * part of the link only in "youtu.be", which some links name, and at the end of a sentence.
 */
const sign = '(?:[\\w\\u00c0-\\u024f/?&=%#~+@-]|[.:](?=be\\b|[.:]{0,9}(?![.:\\w])))'

/** For a link to a file, which may have full stops in its path. A query may follow, and hold the file's name. */
const fileSign = '[\\w./%~+-]'
const query = '(?:\\?\\w+=(?:[\\w=&%-]|\\.(?=gif\\b))*\\w)?'

/** In the order in which they are tried. A service whose host is not set has no links. */
function getLinkForms(): [VideoService, RegExp][] {
  const forms: [VideoService, host: string, before: string, after: string][] = [
    ['youtube', getSetting('youtube-short-host'), 'https?://', `/${sign}+`],
    ['youtube', getSetting('youtube-host'), 'https?://(?:www\\.)?', `/${sign}+`],
    ['youtube', getSetting('youtube-host'), 'https?://m\\.', `/${sign}+`],
    ['vimeo', getSetting('vimeo-host'), 'https?://(?:www\\.)?', `/${sign}+`],
    ['vimeo', getSetting('vimeo-host'), 'https://player\\.', `/video/${sign}+`],
    // The bounds keep the search linear in a long text of many such beginnings.
    ['giphy', getSetting('giphy-host'), 'https://', `/gifs/${sign}{1,500}-${sign}+`],
    ['giphy', getSetting('giphy-host'), 'https://', `/gifs/${sign}{1,500}/html5`],
    // As in "/media/v1.Y2lk/cat2/giphy.gif?cid=1&ct=g".
    ['giphy', getSetting('giphy-host'), 'https://media\\.', `/media/${fileSign}{1,500}?/giphy\\.gif${query}`],
  ]
  return forms
    .filter(([, host]) => host !== '')
    .map(([service, host, before, after]) => [service, RegExp(before + escapeDots(host) + after, 'g')])
}

/**
 * The first link by the order of the forms, not by its place in the text. The services also have pages without a video,
 * such as a channel's.
 */
export function findVideoLink(text: string): { service: VideoService; link: string; form: RegExp } | undefined {
  for (const [service, form] of getLinkForms()) {
    const link = text.match(form)?.find(videoFinders[service])
    if (link) return { service, link, form }
  }
  return undefined
}

/** An id becomes one segment of a path. Browsers resolve dot segments however they are spelled. */
export function toPathSegment(id: string | null | undefined): string | undefined {
  return id && id !== '.' && id !== '..' ? encodeURIComponent(id.replace(/\p{Surrogate}/gu, '')) : undefined
}

/** A link may end with the full stop or the bracket of its sentence. */
const parseLink = (link: string) => parseUrl(link.match(/^.*[\w/-]/)?.[0] ?? '')

export function findYoutubePlayerUrl(link: string): string | undefined {
  const url = parseLink(link)
  if (!url) return undefined
  const player = `https://www.${getSetting('youtube-host')}/embed`
  const playlist = url.searchParams.get('list')
  if (playlist) return `${player}?listType=playlist&list=${encodeURIComponent(playlist)}`
  const idInPath = url.host === getSetting('youtube-short-host') ? /^\/([^/&]+)/ : /^\/embed\/([^/&]+)/
  const id = toPathSegment(url.pathname.match(idInPath)?.[1] ?? url.searchParams.get('v'))
  return id && `${player}/${id}?autoplay=0`
}

export function findVimeoPlayerUrl(link: string): string | undefined {
  const url = parseLink(link)
  // The page of a video is its number. An unlisted video plays only with its key, which follows the number or is `h`.
  const [, number, pageKey] = url?.pathname.match(/^\/(\d+)(?:\/([\da-f]+))?\b/) ?? []
  const id = url?.host.startsWith('player.') ? toPathSegment(url.pathname.split('/')[2]) : number
  const key = url?.searchParams.get('h') ?? pageKey
  return id && `https://player.${getSetting('vimeo-host')}/video/${id}${key ? `?h=${encodeURIComponent(key)}` : ''}`
}

export function findGiphyId(link: string): string | undefined {
  const [, area, name = '', ...rest] = parseLink(link)?.pathname.split('/') ?? []
  if (area === 'media') return [name, ...rest].at(-2)
  return name.split('-').at(-1) || undefined
}

const videoFinders: Record<VideoService, (link: string) => string | undefined> = {
  youtube: findYoutubePlayerUrl,
  vimeo: findVimeoPlayerUrl,
  giphy: findGiphyId,
}
