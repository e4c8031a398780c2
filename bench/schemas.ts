// What the model costs: loading its schemas, and checking a large reply.
import * as v from 'valibot'
import { build } from 'vite'
import { toJson } from '../src/core/json'
import { isObject } from '../src/core/values'
import { OrgUserSchema } from '../src/model/people/orgUser'
import { parse } from '../src/model/schema'
import { anId, anOrgUser } from '../test/support/records'
import { type Measurement, measureRatio } from './measure'

export async function measureSchemas(): Promise<Measurement[]> {
  return [await measureDefining(), measureChecking()]
}

/** Both sides are bundled with valibot, and compiled and run anew each round, as on a first load of the page. */
async function measureDefining(): Promise<Measurement> {
  const ours = await bundle(writeModelExports())
  const { source, count } = writeWithBareValibot(Object.values(load(ours)))
  const bare = await bundle(source)
  const ratio = measureRatio(
    () => load(ours),
    () => load(bare),
  )
  return { name: `defining the model / ${count} bare valibot schemas`, ratio, aim: 1.5 }
}

function writeModelExports(): string {
  const modules = import.meta.glob<Node>(['/src/model/**/*.ts', '!/src/model/**/*.test.ts'], { eager: true })
  const lines = Object.entries(modules).flatMap(([path, module], i) =>
    Object.keys(module)
      .filter((name) => isSchema(module[name]))
      .map((name) => `export { ${name} as ${name}${i} } from '${path}'`),
  )
  return lines.join('\n')
}

async function bundle(source: string): Promise<string> {
  const input = 'measured-schemas'
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    plugins: [
      { name: input, resolveId: (id) => (id === input ? id : null), load: (id) => (id === input ? source : null) },
    ],
    build: {
      write: false,
      rolldownOptions: { input, preserveEntrySignatures: 'strict', output: { format: 'iife', name: 'schemas' } },
    },
  })
  if (!('output' in result)) throw new Error('The schemas were not bundled')
  return result.output[0].code
}

let loads = 0

/** The comment differs each time, or the engine would take the compiled script from its cache. */
function load(script: string): Record<string, Node> {
  return new Function(`${script};return schemas // ${loads++}`)()
}

type Node = Record<string, unknown>

function isSchema(value: unknown): value is Node {
  return isObject(value) && value.kind === 'schema'
}

/** A module that defines, for each of our schemas and each one inside them, the nearest schema of valibot's own. */
function writeWithBareValibot(schemas: Node[]): { source: string; count: number } {
  const names = new Map<unknown, string>()
  const lines = ["import * as v from 'valibot'"]

  function write(part: unknown): string {
    if (Array.isArray(part)) return `[${part.map(write)}]`
    if (!isObject(part)) return JSON.stringify(part)
    if (!isSchema(part)) return `{${Object.entries(part).map(([key, item]) => `${write(key)}:${write(item)}`)}}`
    const known = names.get(part)
    if (known) return known
    const call = writeCall(part)
    const name = `s${names.size}`
    names.set(part, name)
    lines.push(`const ${name}=v.${call}`)
    return name
  }

  function writeCall(node: Node): string {
    if (Array.isArray(node.pipe)) return `pipe(${write(node.pipe[0])},v.check(Boolean))`
    if (node.wrapped) return `${node.type}(${write(node.wrapped)})`
    if (node.entries) return `looseObject(${write(node.entries)})`
    if (node.item) return `${node.type}(${write(node.item)})`
    if (node.items) return `strictTuple(${write(node.items)})`
    if (node.value) return `record(${write(node.key)},${write(node.value)})`
    if (node.forms) return `union(${write(Object.values(node.forms))})`
    if (node.options) return `${node.type === 'union' ? 'union' : 'picklist'}(${write(node.options)})`
    return node.type === 'literal' ? `literal(${write(node.literal)})` : 'string()'
  }

  const exported = schemas.map((schema, i) => `${write(schema)} as Schema${i}`)
  return { source: `${lines.join(';')};export { ${exported} }`, count: names.size }
}

function measureChecking(): Measurement {
  const text = toJson(Array.from({ length: 10_000 }, (_, n) => aColleague(n)))
  const reply: unknown = JSON.parse(text)
  const schema = v.array(OrgUserSchema)
  if (!parse(schema, reply).ok) throw new Error('The sample org users do not pass')
  const ratio = measureRatio(
    () => parse(schema, reply),
    () => JSON.parse(text),
  )
  return { name: 'checking 10,000 org users / JSON.parse of their text', ratio, aim: 3 }
}

function aColleague(n: number) {
  return anOrgUser({
    user_id: anId(n),
    name: `Colleague ${n}`,
    username: `colleague${n}`,
    sort_name: `colleague ${n}`,
    search_key: new Set(['colleague', String(n)]),
    registered_email: [`colleague${n}@example.org`],
    location_id: [anId(n % 50)],
    function_id: [anId(n % 7)],
    last_seen: new Date(Date.UTC(2024, 2, 5) + n * 60_000),
    mute: { message: false, poll: true },
  })
}
