// The files in which a phone keeps replies of the service from one start to the next.
import { definitions } from '../core/registry'
import type { Schema } from '../model/schema'

/** What each file holds, by its name. The owner declares it beside its call of `defineCachedReply`. */
export interface CachedReplies {}

const schemas = new Map<string, Schema>()

/** The schema says how the file is spelled, and checks it when it is read. */
export function defineCachedReply<Name extends keyof CachedReplies>(
  name: Name,
  schema: Schema<CachedReplies[Name]>,
): void {
  definitions.push(['CachedReplies', name])
  schemas.set(name, schema)
}

export function getCachedReplySchema(name: string): Schema {
  const schema = schemas.get(name)
  if (!schema) throw new Error(`No such cached file: ${name}`)
  return schema
}

export function getCachedFileNames(): string[] {
  return [...schemas.keys()]
}
