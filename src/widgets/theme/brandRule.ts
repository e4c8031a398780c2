// Turns the colours of an org's brand into one style rule for the top bar and the tab bar.
import type { Brand } from '../../model/people/orgConfig'

interface Colours {
  background: string | undefined
  primary: string | undefined
  secondary: string | undefined
}

/** The browser alone is not enough of a judge: it accepts "red /*", which would swallow the rest of the rule. */
const colourPattern = /^(#[\da-f]+|[a-z]+|(rgba?|hsla?|hwb|(ok)?(lab|lch)|color)\([\w ,.%/+-]*\))$/i

function findColour(...candidates: (string | undefined)[]): string | undefined {
  return candidates
    .map((text) => text?.trim() ?? '')
    .find((text) => colourPattern.test(text) && CSS.supports('color', text))
}

function getColours(brand: Brand, part: 'header' | 'footer'): Colours {
  const sets = [brand[part], brand['header-footer']]
  const background = findColour(...sets.map((set) => set?.background))
  const blackOrWhite = background && `oklch(from ${background} clamp(0, (0.62 - l) * 1000, 1) 0 0)`
  const primary = findColour(...sets.map((set) => set?.foreground?.['primary-color'])) ?? blackOrWhite
  const secondary = findColour(...sets.map((set) => set?.foreground?.['secondary-color'])) ?? primary
  return { background, primary, secondary }
}

function printRule(selector: string, properties: Record<string, string | undefined>): string {
  const declarations = Object.entries(properties).flatMap(([name, value]) => (value ? `${name}: ${value};` : []))
  return declarations.length > 0 ? `${selector} { ${declarations.join(' ')} }` : ''
}

/** A bar gets design tokens of its own, so that whatever stands in it stays readable: badges, words, focus rings. */
function printBar(selector: string, { background, primary, secondary }: Colours): string {
  return printRule(selector, {
    'background-color': background,
    '--surface': background,
    '--sunken': background && `color-mix(in oklab, ${primary} 12%, ${background})`,
    '--text': primary,
    '--text-quiet': secondary,
    '--brand-text': primary,
    '--brand': background && primary,
    '--on-brand': background,
  })
}

export function printBrandRule(brand: Brand): string {
  const header = getColours(brand, 'header')
  const rules = [
    printBar('.top-nav-header', { ...header, secondary: header.primary }),
    printRule('.top-nav-header .title .material-icons', { color: header.secondary }),
    printBar('#tab-bar', getColours(brand, 'footer')),
  ].join('')
  return rules && `@media screen { ${rules} }`
}
