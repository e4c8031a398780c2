// The page of each view id. Ids also come from an org's tab settings, so one may be unknown.
import type { ComponentType } from 'react'

const pages = new Map<string, ComponentType>()

export function defineView(id: string, Page: ComponentType): void {
  pages.set(id, Page)
}

export function findPage(id: string | undefined): ComponentType | undefined {
  return id === undefined ? undefined : pages.get(id)
}
