// On a phone the device animates a change of page. It freezes a picture of the old page when a transition starts, and
// moves that picture away when it is told that the new page stands.
import { log } from '../core/log'
import { type State, stateCell } from '../core/store'
import { showsSamePage } from '../state/viewStack'
import { findFacility } from './bridge'

type Transition = [operation: 'slide' | 'fade' | 'drawer', options: Record<string, string | number>]

const headerHeight = 52

function slide(direction: string, fixedPixelsTop = 0): Transition {
  return ['slide', { duration: 200, slowdownfactor: 4, fixedPixelsTop, fixedPixelsBottom: 0, direction }]
}

function drawer(action: string, origin: string): Transition {
  return ['drawer', { duration: 300, origin, action }]
}

const transitions: Record<string, Transition> = {
  'slide-left': slide('left'),
  'slide-right': slide('right'),
  'slide-up': slide('up', headerHeight),
  'slide-down': slide('down', headerHeight),
  fade: ['fade', { duration: 100 }],
  'drawer-open-left': drawer('open', 'left'),
  'drawer-open-right': drawer('open', 'right'),
  'drawer-close-left': drawer('close', 'left'),
  'drawer-close-right': drawer('close', 'right'),
}

const waitUntilTold = { iosdelay: -1, androiddelay: -1 }
const ignore = () => {}

function play(type: string): void {
  const facility = findFacility('pageTransitions')
  if (!facility) return
  const transition = transitions[type]
  if (!transition) throw new Error(`no transition type: ${type}`)
  const [operation, options] = transition
  facility[operation]({ ...options, ...waitUntilTold }, ignore, ignore)
  const execute = () => facility.executePendingTransition(ignore, (failure) => log.warn('transition error: ', failure))
  // The views draw the new page in the next frame, so it stands in the one after.
  requestAnimationFrame(() => requestAnimationFrame(execute))
}

/** From now on every change of page plays the transition that the state names for it. Returns how to stop that. */
export function playPageTransitions(): () => void {
  let shown: State['viewStack'] = []
  return stateCell.subscribe(({ viewStack, viewTransition }) => {
    const previous = shown
    shown = viewStack
    // The first page has no page before it to move away.
    if (previous.length === 0 || showsSamePage(previous, viewStack) || viewTransition === null) return
    try {
      play(viewTransition)
    } catch (error) {
      log.error('failure starting transition', error)
    }
  })
}
