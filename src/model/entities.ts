// Every kind of record that the service stores, by the class name that tags its records.
import { conversationEntities } from './entities/conversations'
import { feedEntities } from './entities/feeds'
import { groupEntities } from './entities/groups'
import { hierarchyEntities } from './entities/hierarchy'
import { onboardingEntities } from './entities/onboarding'
import { orgEntities } from './entities/orgs'
import { userEntities } from './entities/users'

/** Reference data. Import `EntityClass` as a type, and none of this weighs on the page. */
export const entities = {
  ...userEntities,
  ...conversationEntities,
  ...groupEntities,
  ...hierarchyEntities,
  ...feedEntities,
  ...orgEntities,
  ...onboardingEntities,
}

export type EntityClass = keyof typeof entities
