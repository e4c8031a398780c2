// The page of each view id.
import type { ComponentType } from 'react'
import { definitions } from '../../core/registry'
import type { ViewId } from '../../state/viewStack'

const pages = new Map<string, ComponentType>()

export function defineView(id: ViewId, Page: ComponentType): void {
  definitions.push(['Views', id])
  pages.set(id, Page)
}

/** An org's tab settings may name a view that this client lacks. */
export function findPage(id: string | undefined): ComponentType | undefined {
  return id === undefined ? undefined : pages.get(id)
}
