// The sample GIFs, which are found by the words of their slug. Only "ahoy" has a video; the others show their still.
import type { Gif } from '../../src/model/files/gifs'
import type { StoredFile } from '../data'
import { clip } from './media'
import { drawing } from './pictures'

/**
 * Derives both the descriptions of the GIFs and the files behind them from one list of slugs.
 * `gifs` points to a still through `getStillPath`, and `createGifFiles` stores a drawing under the
 * same path, so the two cannot drift apart.
 */
const slugs = [
  'thank-you',
  'well-done',
  'good-morning',
  'happy-birthday',
  'ahoy',
  'oh-no',
  'coffee-time',
  'yes',
  'no-way',
  'on-my-way',
  'all-aboard',
  'land-ho',
  'full-steam',
  'lunch-break',
  'see-you',
  'welcome',
  'sorry',
  'wow',
  'hooray',
  'goodnight',
  'weekend',
  'busy',
  'help',
  'cheers',
  'brrr',
  'rough-sea',
  'calm-down',
  'almost-there',
  'not-again',
  'bravo',
]
const [width, height] = [200, 150]

const getStillPath = (id: string, size: number) => `/media/${id}/${size}_s.gif`

/**
 * The sizes are numbers on the GIF itself but strings within `images`.
 */
export const gifs: Gif[] = slugs.map((slug) => {
  const still = { url: getStillPath(slug, 200), width: String(width), height: String(height) }
  return { id: slug, slug, width, height, images: { fixed_width_still: still } }
})

export function createGifFiles(): [path: string, file: StoredFile][] {
  const stills = slugs.flatMap((slug, i) => {
    // The hue moves on by 40 degrees, so the colours repeat after nine slugs.
    const content = drawing(
      width,
      height,
      `<path fill="hsl(${i * 40} 55% 38%)" d="M0 0h${width}v${height}H0z"/>
      <text x="50%" y="55%" fill="#fff" font-family="sans-serif" font-size="24" text-anchor="middle">${slug.replaceAll('-', ' ')}</text>`,
    )
    // Both sizes share one drawing, since an SVG scales. Its stored type says what it is, whatever
    // the ending of the path.
    return [100, 200].map((size): [string, StoredFile] => [
      getStillPath(slug, size),
      { type: 'image/svg+xml', content },
    ])
  })
  // The same clip is stored under three names.
  const videos = ['giphy', 'giphy-preview', '200w'].map((name): [string, StoredFile] => [
    `/media/ahoy/${name}.mp4`,
    clip,
  ])
  return [...stills, ...videos]
}
