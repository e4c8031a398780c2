// The pictures of the sample data: small drawings, so that the repository holds no photographs.
import type { StoredFile } from '../data'
import { filePrefix } from '../files'

export function drawing(width: number, height: number, shapes: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${shapes}</svg>`
}

function portrait(background: string, skin: string, hair: string, shirt: string, width = 128, height = 128): string {
  return drawing(
    width,
    height,
    `<path fill="${background}" d="M0 0h${width}v${height}H0z"/>
    <g transform="translate(${width / 2} ${height / 2})">
    <circle cy="-12" r="29" fill="${hair}"/>
    <ellipse cy="-3" rx="22" ry="25" fill="${skin}"/>
    <ellipse cy="68" rx="46" ry="40" fill="${shirt}"/>
    </g>`,
  )
}

function seascape(sky: string, sun: string, sea: string): string {
  return drawing(
    640,
    400,
    `<path fill="${sky}" d="M0 0h640v400H0z"/>
    <circle cx="510" cy="130" r="52" fill="${sun}"/>
    <path fill="#66808a" d="M0 270l90-110 70 70 50-40 90 80z"/>
    <path fill="${sea}" d="M0 270h640v130H0z"/>
    <path fill="#c8452f" d="M350 178h30v36h-30z"/>
    <path fill="#fbf8f2" d="M270 210h150v36h40v30H230v-30h40z"/>
    <path stroke="#27424f" stroke-width="12" stroke-dasharray="16 10" d="M284 230h124"/>
    <path fill="#1d2f38" d="M190 272h310l-36 48H220z"/>`,
  )
}

/** An upright photo of a notice. Whoever cuts it loses lines. */
function notice(colour: string, title: string, lines: string[]): string {
  const texts = lines.map((line, i) => `<text x="70" y="${190 + i * 62}" font-size="30">${line}</text>`)
  return drawing(
    480,
    640,
    `<path fill="#8d6f52" d="M0 0h480v640H0z"/>
    <path fill="#fbf8f2" d="M36 30l410 8-6 576-412-8z"/>
    <path fill="${colour}" d="M36 30l410 8-1 86-410-8z"/>
    <circle cx="240" cy="42" r="9" fill="#c8452f"/>
    <g font-family="sans-serif" fill="#1d2f38"><text x="70" y="96" font-size="38" fill="#fff">${title}</text>
    ${texts.join('')}</g>`,
  )
}

function emblem(colour: string): string {
  return drawing(
    96,
    96,
    `<circle cx="48" cy="48" r="46" fill="${colour}" stroke="#fff" stroke-width="4"/>
    <path fill="#fff" d="M46 18v36H24zM52 28l18 26H52zM22 60h52l-10 14H32z"/>`,
  )
}

export const brandColours = { ferries: '#13607a', museum: '#8a3b2a' }

const pictures = {
  ann: portrait('#d9e8ec', '#f0c8a8', '#b5652f', '#13607a'),
  ben: portrait('#e4ead9', '#8d5a3b', '#221a16', '#e8772e'),
  cara: portrait('#f3e3d3', '#f3d2b8', '#7d2f1d', '#3f6b4f'),
  amara: portrait('#eadff0', '#6f4630', '#17110f', '#5b3f86'),
  // People upload photos of any shape.
  samira: portrait('#f5ecc9', '#cf9d74', '#2b1d18', '#fbf8f2', 128, 208),
  tomasz: portrait('#dde2ea', '#ecc3a2', '#8c8c88', '#2c3e5c', 256, 128),
  morning: seascape('#cfe6ef', '#fff3c4', '#2f7f98'),
  sunset: seascape('#f6c99f', '#e8772e', '#3d5a78'),
  rota: notice('#13607a', 'Deck, next week', [
    'Mon  Ben, Cara',
    'Tue  Ben, Tomasz',
    'Wed  Cara, Dan',
    'Thu  Ben, Dan',
    'Fri  Cara, Tomasz',
    'Sat  Ben, Cara, Dan',
    'Sun  Tomasz, Dan',
  ]),
  menu: notice('#3f6b4f', 'In the mess', [
    'Mon  Pea soup',
    'Tue  Fish cakes',
    'Wed  Pancakes',
    'Thu  Lentil stew',
    'Fri  Cod and potatoes',
    'Sat  Meatballs',
    'Sun  Whatever is left',
  ]),
  ferries: emblem(brandColours.ferries),
  museum: emblem(brandColours.museum),
}

export type Picture = keyof typeof pictures

/** Width by height, which clients measure before they upload a picture. */
export function getAspectRatio(picture: Picture): number {
  const [, width, height] = pictures[picture].match(/width="(\d+)" height="(\d+)"/) ?? []
  return Number(width) / Number(height)
}

export function getPicturePath(picture: Picture): string {
  return `${filePrefix}${picture}.svg`
}

export function createPictureFiles(): [path: string, file: StoredFile][] {
  return Object.entries(pictures).map(([name, content]) => [
    `${filePrefix}${name}.svg`,
    { type: 'image/svg+xml', content },
  ])
}
