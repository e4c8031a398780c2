// The page of each view id.
import type { ComponentType } from 'react'
import { definitions } from '../../core/registry'
import type { ViewId } from '../../state/viewStack'

const pages = new Map<string, ComponentType>()

const sideViews = new Set<string>()

export function defineView(id: ViewId, Page: ComponentType): void {
  definitions.push(['Views', id])
  pages.set(id, Page)
}

/** For a page that takes a tab's place, such as those of the side menu. Android's Back leads from it to that tab. */
export function defineSideView(id: ViewId, Page: ComponentType): void {
  defineView(id, Page)
  sideViews.add(id)
}

export function isSideView(id: string): boolean {
  return sideViews.has(id)
}

/** An org's tab settings may name a view that this client lacks. */
export function findPage(id: string | undefined): ComponentType | undefined {
  return id === undefined ? undefined : pages.get(id)
}
