// Where a tolkapp opens on each platform.
import { type Infer, keywordOf, mapOf } from '../schema'

/** "cordova" is the phone app on any device. */
export const TolkappPlatformSchema = keywordOf(['ios', 'android', 'windows', 'iframe', 'browser', 'cordova', 'default'])
export type TolkappPlatform = Infer<typeof TolkappPlatformSchema>

export const TolkappTargetSchema = keywordOf(['iframe', 'in-app-browser', 'system-browser'])
export type TolkappTarget = Infer<typeof TolkappTargetSchema>

export const TolkappPlatformTargetsSchema = mapOf(TolkappPlatformSchema, TolkappTargetSchema)
type TolkappPlatformTargets = Infer<typeof TolkappPlatformTargetsSchema>

const fallbackChains: Record<TolkappPlatform, TolkappPlatform[]> = {
  ios: ['ios', 'cordova', 'default'],
  android: ['android', 'cordova', 'default'],
  windows: ['windows', 'cordova', 'default'],
  iframe: ['iframe', 'default'],
  browser: ['browser', 'default'],
  cordova: ['default'],
  default: ['default'],
}

const defaultTargets: TolkappPlatformTargets = { cordova: 'in-app-browser', browser: 'system-browser' }

export const nativePlatforms: TolkappPlatform[] = ['ios', 'android', 'windows']

export function getPlatformTarget(platform: TolkappPlatform, targets?: TolkappPlatformTargets | null): TolkappTarget {
  const findIn = (map: typeof targets) => fallbackChains[platform].map((entry) => map?.[entry]).find(Boolean)
  const target = findIn(targets) ?? findIn(defaultTargets) ?? 'iframe'
  return target === 'in-app-browser' && !nativePlatforms.includes(platform) ? 'system-browser' : target
}
