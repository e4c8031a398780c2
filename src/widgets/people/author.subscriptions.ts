// A person's name, job and place of work, as author lines and rows show them.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { findDisplayName } from '../../model/people/names'
import type { Uuid } from '../../model/schema'
import { toLabel } from '../../model/text/display'

interface Author {
  name: string | undefined
  role: string | undefined
  location: string | undefined
}

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'people/author': (userId: Uuid) => Author
  }
}

defineSubscriptions({
  'people/author': (_, userId) => {
    const user = read('org-user', userId)
    return {
      name: user && findDisplayName(user),
      role: toLabel(user?.role || read('org-group', user?.function_id?.[0])?.name),
      location: toLabel(read('org-group', user?.location_id?.[0])?.name),
    }
  },
})
