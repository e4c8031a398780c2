// Tells where a schema refuses a value, so that a test cannot pass for the wrong reason.
import { toJson } from '../../src/core/json'
import { parse, type Schema } from '../../src/model/schema'

/** A value as it arrives from the service. */
export function overTheWire(value: unknown): unknown {
  return JSON.parse(toJson(value))
}

/** The dotted paths of what is wrong, joined by blanks: "(whole)" for the value itself, and "" when it passes. */
export function getRefusedPlaces(schema: Schema, value: unknown): string {
  const parsed = parse(schema, overTheWire(value))
  return parsed.ok ? '' : parsed.problems.map((problem) => problem.split(': ')[0]).join(' ')
}

export type RefusalCase = [name: string, schema: Schema, value: unknown, refusedPlaces: string]
