// The ferry company's tolkapps, each with an icon and a small page.
import type { Uuid } from '../../src/model/schema'
import type { TolkappTarget } from '../../src/model/tolkapps/target'
import type { TolkappParamsForClient } from '../../src/model/tolkapps/tolkapp'
import type { StoredFile } from '../data'
import { fixedId, orgIds } from './ids'
import { drawing } from './pictures'
import { samplePage } from './samplePage'

/**
 * One sample feeds three things: the record for clients, the page and the icon.
 */
interface Sample {
  /**
   * Part of the link, the icon's path and the URL prefix, so it must be unique: a second sample
   * with the same key would replace the first one's files.
   */
  key: string
  name: string
  /** Without it the app opens where apps usually do on each platform. */
  target?: TolkappTarget
  colour: string
  /**
   * Path data on a grid of 64 by 64, drawn as white lines without fill.
   */
  strokes: string
  /**
   * HTML, put into the page as it stands.
   */
  body: string
}

/**
 * The order counts: it gives each app its id and its place among the apps. Add new ones at the end
 * to keep the ids.
 */
const samples: Sample[] = [
  {
    key: 'checklist',
    name: 'Departure checklist',
    target: 'iframe',
    colour: '#3f6b4f',
    strokes: 'M19 33l9 9 17-19',
    body: ['Ramp up and locked', 'Vehicles lashed', 'Passengers counted']
      .map((check) => `<label><input type="checkbox"> ${check}</label>`)
      .join(''),
  },
  {
    key: 'payslips',
    name: 'Payslips',
    target: 'system-browser',
    colour: '#5b3f86',
    strokes: 'M19 21h26M19 32h26M19 43h14',
    body: '<p>Your next payslip will be here on the 25th.</p>',
  },
  {
    key: 'menu',
    name: 'Galley menu',
    target: 'in-app-browser',
    colour: '#c8452f',
    strokes: 'M16 31h32a16 16 0 0 1-32 0zM27 16v6M37 16v6',
    body: '<ul><li>Fish soup<li>Meatballs with potatoes<li>Waffles</ul>',
  },
  {
    key: 'timetable',
    name: 'Timetable',
    colour: '#13607a',
    strokes: 'M32 15a17 17 0 1 0 .1 0zM32 23v10l6 4',
    body: '<p>From Skarvik at 06:30, 09:30, 13:30 and 17:30. From Holm one hour later.</p>',
  },
]

/**
 * Ids count from 1 and `app_order` from 0, so the checklist has 1 and 0. Without a target the key
 * 'platform-targets' is left out altogether, as for the timetable.
 */
export const tolkapps = samples.map(
  ({ key, name, target }, i): TolkappParamsForClient => ({
    id: fixedId('tolkapp', i + 1),
    org_id: orgIds.ferries,
    name,
    app_order: i,
    url_prefixes: new Set([`https://apps.example.org/${key}`]),
    configuration: {
      icon: `/apps/${key}.svg`,
      link: `/apps/${key}`,
      ...(target && { 'platform-targets': { default: target } }),
    },
  }),
)

/**
 * Turns the apps round into a lookup from URL prefix to app id. An org without apps gets an empty
 * record.
 */
export function getUrlPrefixes(orgId: Uuid): Record<string, Uuid> {
  const apps = tolkapps.filter(({ org_id }) => org_id === orgId)
  return Object.fromEntries(apps.flatMap(({ id, url_prefixes }) => [...(url_prefixes ?? [])].map((url) => [url, id])))
}

/**
 * The coloured square comes first, for later shapes are painted over earlier ones.
 */
function drawIcon({ colour, strokes }: Sample): StoredFile {
  const shapes = `<path fill="${colour}" d="M0 0h64v64H0z"/>
    <path fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" stroke-linejoin="round" d="${strokes}"/>`
  return { type: 'image/svg+xml', content: drawing(64, 64, shapes) }
}

/**
 * Two entries for each sample, eight in all. Their paths must equal `link` and `icon` in the
 * configuration above, because createSeed puts them into `data.files`, where requests are matched
 * by the whole path.
 */
export const tolkappFiles = samples.flatMap((sample): [string, StoredFile][] => [
  [`/apps/${sample.key}`, samplePage(sample.name, sample.body)],
  [`/apps/${sample.key}.svg`, drawIcon(sample)],
])
