// Whether the side menu is open.
import type { State } from '../../core/store'
import { defineSubscriptions } from '../../core/subscriptions'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'left-burger-menu': () => State['leftBurgerMenu']
  }
}

defineSubscriptions({
  'left-burger-menu': ({ state }) => state.leftBurgerMenu,
})
