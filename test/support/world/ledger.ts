// What must stand at the service in the end: every text that Ann typed, once, and every setting as it was last chosen,
// here or on another device.
import { expect } from 'vitest'
import type { Data } from '../../../service/data'
import { userIds } from '../../../service/seed/ids'
import { getLiveMessages } from '../../../service/threads'
import type { Network } from './network'

interface Choice {
  /** Gives the service's value; undefined when what it belonged to is gone. */
  read(): unknown
  /** A choice made here may be on its way while another device makes one. Either may win. */
  here: unknown[]
  elsewhere: unknown[]
  /** Ann hears of a change that fails, and sees one of these again. */
  earlier: unknown[]
  /** How many the network had when the choice was made. */
  losses: number
}

/** All that Ann has written and named. */
function getTexts(data: Data): (string | null | undefined)[] {
  const threads = [...data.threads.values()].flatMap((thread) => [
    ...(thread.conversation.deleted_at ? [] : [thread.conversation.name]),
    ...Object.values(thread.pollOrSwap.poll_conversation?.option_descriptions ?? {}),
    ...getLiveMessages(thread).flatMap(({ author_id, body }) => (author_id === userIds.ann ? [body] : [])),
  ])
  return [...threads, ...data.groups.map(({ group }) => group.name)]
}

export class Ledger {
  readonly #texts = new Set<string>()
  readonly #choices = new Map<string, Choice>()
  readonly #data: Data
  readonly #network: Network

  constructor(data: Data, network: Network) {
    this.#data = data
    this.#network = network
  }

  /** The text takes the place of what stood in the field. */
  type(text: string, before: string | null | undefined): void {
    this.forget(before)
    this.#texts.add(text)
  }

  /** Its author has deleted it, or has given it up. */
  forget(text: string | null | undefined): void {
    this.#texts.delete(text ?? '')
  }

  /** The text of a deleted post is not missing. Its last change may have been saved while the deletion was on its way. */
  findMissingTexts(): string[] {
    const deleted = [...this.#data.threads.values()].filter(({ conversation }) => conversation.deleted_at)
    const held = new Set([...getTexts(this.#data), ...deleted.map(({ conversation }) => conversation.name)])
    return [...this.#texts].filter((text) => !held.has(text))
  }

  /** Nothing is on its way that could decide between a choice made here and one made elsewhere. */
  #isSettled(name: string): boolean {
    return this.#network.isIdle && (this.#choices.get(name)?.losses ?? Infinity) >= this.#network.losses
  }

  choose(name: string, read: () => unknown, value: unknown): void {
    const known = this.#choices.get(name)
    const elsewhere = this.#isSettled(name) ? [] : (known?.elsewhere ?? [])
    const earlier = [...(known?.earlier ?? []), read(), value]
    this.#choices.set(name, { read, here: [value], elsewhere, earlier, losses: this.#network.losses })
  }

  /** To be called once the service has the value. */
  chooseElsewhere(name: string, read: () => unknown): void {
    const known = this.#choices.get(name)
    const here = this.#isSettled(name) ? [] : (known?.here ?? [])
    this.#choices.set(name, { earlier: [], losses: Infinity, ...known, read, here, elsewhere: [read()] })
  }

  check(): void {
    const texts = getTexts(this.#data)
    const twice = [...this.#texts].filter((text) => texts.indexOf(text) < texts.lastIndexOf(text))
    expect({ missing: this.findMissingTexts(), twice }, 'What Ann typed').toEqual({ missing: [], twice: [] })
    for (const [name, { read, here, elsewhere, earlier, losses }] of this.#choices) {
      const accepted = [...here, ...elsewhere, ...(losses < this.#network.losses ? earlier : [])]
      if (read() !== undefined) expect(accepted, name).toContainEqual(read())
    }
  }
}
