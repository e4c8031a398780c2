// A page of records as the client has checked it.

/** `dropped` counts the records that the service sent and the client could not read. It is absent when none was. */
export type CheckedPage<Item> = Item[] & { dropped?: number }

export function countSent(page: CheckedPage<unknown>): number {
  return page.length + (page.dropped ?? 0)
}

/** The service sent fewer records than were asked for, so it has no more in that direction. */
export function isShortPage(page: CheckedPage<unknown>, limit: number): boolean {
  return countSent(page) < limit
}
