// Opening and closing the side menu.
import { onEvent } from '../../core/events'
import { withBranch } from '../../core/values'

declare module '../../core/events' {
  interface Events {
    'burger-menu/set-left-burger-menu': [open: boolean]
  }
}

onEvent('burger-menu/set-left-burger-menu', ({ state }, open) => ({
  state: withBranch(state, 'leftBurgerMenu', { open }),
}))
