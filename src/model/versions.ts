// How versions compare, and when the client is too old for the service.
import * as v from 'valibot'
import { boolean, type Infer, record, string } from './schema'

export const VersionInfoSchema = record({
  version: v.nullish(string),
  'minimum-client-version': v.nullish(string),
  'force-upgrade': v.nullish(boolean),
})
export type VersionInfo = Infer<typeof VersionInfoSchema>

/** Dotted versions, part by part; missing parts count as 0, and a part that is no number equals anything. */
export function isVersionAtLeast(version: string, minimum: string): boolean {
  const [have, need] = [version.split('.'), minimum.split('.')]
  for (let i = 0; i < Math.max(have.length, need.length); i++) {
    const difference = Number.parseInt(have[i] ?? '0', 10) - Number.parseInt(need[i] ?? '0', 10)
    if (difference) return difference > 0
  }
  return true
}

function findRelease(version: string | null | undefined): string | undefined {
  return version?.match(/\d+\.\d+\.\d+/)?.[0]
}

interface Versions {
  clientVersion: string | null
  version: string | null
  minimumClientVersion?: string | null | undefined
  forceUpgrade: boolean | null
}

export function isBelowMinimum({ clientVersion, minimumClientVersion }: Versions): boolean {
  const [client, minimum] = [findRelease(clientVersion), findRelease(minimumClientVersion)]
  return client !== undefined && minimum !== undefined && !isVersionAtLeast(client, minimum)
}

/** The service has said which version it runs, and the client is older than it accepts. */
export function isUpgradeAvailable(versions: Versions): boolean {
  return versions.version !== null && isBelowMinimum(versions)
}

/** Whether client and service differ within their first `parts` numbers; a forced upgrade looks at all three. */
function differ({ clientVersion, version, forceUpgrade }: Versions, parts: number): boolean {
  const cut = (text: string | null) =>
    findRelease(text)
      ?.split('.', forceUpgrade ? 3 : parts)
      .join('.')
  return cut(clientVersion) !== cut(version)
}

export const isStartupUpgradeNeeded = (versions: Versions) => differ(versions, 2)
export const isUpgradeSkippable = (versions: Versions) => !differ(versions, 1)
