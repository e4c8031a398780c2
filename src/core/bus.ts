// Momentary commands from one view to another, such as "scroll to the top". They are no state and are never kept.
import { useLayoutEffect, useRef } from 'react'
import { guard, onEffect } from './events'

/** The value of every topic. Each receiver declares its own; a mere signal carries `true`. */
export interface Topics {}

type Topic = keyof Topics

declare module './events' {
  interface Effects {
    publish: { [T in Topic]: [T, Topics[T]] }[Topic]
  }
}

const subscribers = new Map<string, Set<(value: never) => void>>()

/** Values reach the subscribers in the order of publishing, after this call has returned. */
export function publish<T extends Topic>(topic: T, value: Topics[T]): void {
  queueMicrotask(() => {
    for (const receive of [...(subscribers.get(topic) ?? [])]) guard(topic, () => receive(value as never))
  })
}

export function subscribe<T extends Topic>(topic: T, receive: (value: Topics[T]) => void): () => void {
  const receivers = subscribers.get(topic) ?? new Set()
  subscribers.set(topic, receivers.add(receive))
  return () => receivers.delete(receive)
}

/** Subscribes for as long as the view is mounted. */
export function useTopic<T extends Topic>(topic: T, receive: (value: Topics[T]) => void): void {
  const latest = useRef(receive)
  latest.current = receive
  useLayoutEffect(() => subscribe(topic, (value) => latest.current(value)), [topic])
}

onEffect('publish', ([topic, value]) => publish(topic, value))
