import { expect, test } from 'vitest'
import { anOrg, anOrgUser } from '../../test/support/records'
import { type FeatureFlagSpec, isFeatureEnabledForEntity, timelinesFlag, wideBrowserViewFlag } from './featureFlags'

const onByDefault: FeatureFlagSpec = { flag: 'f/on', isDefaultEnabled: true }

type Setting = { inOrg?: true; inSet?: true; attribute?: boolean | string }

test.each<[FeatureFlagSpec, Setting, boolean]>([
  [timelinesFlag, { inOrg: true }, true],
  [timelinesFlag, { inSet: true, attribute: true }, false],
  [timelinesFlag, { inOrg: true, inSet: true, attribute: false }, false],
  [wideBrowserViewFlag, { inOrg: true }, false],
  [wideBrowserViewFlag, { inSet: true }, true],
  [wideBrowserViewFlag, { attribute: true }, true],
  [wideBrowserViewFlag, { inSet: true, attribute: 'yes' }, false],
  [onByDefault, {}, true],
  [onByDefault, { attribute: false }, false],
])('%j with %j is on: %s', (spec, { inOrg, inSet, attribute }, isOn) => {
  const org = anOrg({ feature: new Set(inOrg ? [spec.flag] : []) })
  const attrs = attribute === undefined ? null : { [spec.flag]: attribute }
  const person = anOrgUser({ feature: new Set(inSet ? [spec.flag] : []), attrs })
  expect(isFeatureEnabledForEntity(spec, org, person)).toBe(isOn)
})
