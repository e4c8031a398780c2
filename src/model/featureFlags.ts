// Optional features, and whether they are on for an org or for a person or group in it.
import { log } from '../core/log'
import type { ObjectWithAttrs } from './permissions/rule'

export type FeatureFlagSpec = {
  flag: `f/${string}`
  isDefaultEnabled?: boolean
  isInheritedFromOrg?: boolean
  /** Off for everyone in an org that lacks it. */
  isRequiredOnOrg?: boolean
}

export const timelinesFlag: FeatureFlagSpec = { flag: 'f/timelines', isInheritedFromOrg: true, isRequiredOnOrg: true }
export const wideBrowserViewFlag: FeatureFlagSpec = { flag: 'f/wide-browser-view' }

type WithFeatures = { feature?: ReadonlySet<string> | null | undefined }

export function isFeatureEnabledInOrg(spec: FeatureFlagSpec, org: WithFeatures): boolean {
  return org.feature?.has(spec.flag) || spec.isDefaultEnabled === true
}

export function isFeatureEnabledForEntity(
  spec: FeatureFlagSpec,
  org: WithFeatures,
  entity: WithFeatures & ObjectWithAttrs,
): boolean {
  const isInOrg = isFeatureEnabledInOrg(spec, org)
  const isImplied = spec.isDefaultEnabled === true || (isInOrg && spec.isInheritedFromOrg === true)
  // An attribute of the flag's name overrides everything else. Any value but true switches the feature off.
  const attribute = entity.attrs?.[spec.flag]
  const isWanted = attribute === undefined ? entity.feature?.has(spec.flag) || isImplied : attribute === true
  const isEnabled = isWanted && (isInOrg || !spec.isRequiredOnOrg)
  log.debug('feature-enabled-for-entity?', { spec, isInOrg, features: entity.feature, attribute, isEnabled })
  return isEnabled
}
