import { expect, it } from 'vitest'
import { getPlatformTarget } from './target'

it.each([
  ['ios', null, 'in-app-browser'],
  ['browser', null, 'system-browser'],
  ['iframe', null, 'iframe'],
  ['cordova', { cordova: 'system-browser' }, 'iframe'],
  ['browser', { default: 'iframe' }, 'iframe'],
  ['browser', { default: 'in-app-browser' }, 'system-browser'],
  ['android', { ios: 'iframe', cordova: 'system-browser', default: 'iframe' }, 'system-browser'],
  ['ios', { ios: 'iframe', cordova: 'system-browser' }, 'iframe'],
] as const)('on %s with the targets %j an app opens in: %s', (platform, targets, target) => {
  expect(getPlatformTarget(platform, targets)).toBe(target)
})
