// Follows one finger or the mouse as it drags an element sideways, and tells such a drag from a tap.
import { type DragEvent, type MouseEvent, type PointerEvent, useRef, useState } from 'react'
import { isFromKeyboard } from './doubleTap'

/** A hand moves this far during a mere tap. */
const tapSlopPx = 8

interface Gesture {
  readonly pointerId: number
  readonly startX: number
}

function isInside({ currentTarget, clientX, clientY }: PointerEvent): boolean {
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect()
  return clientX >= left && clientX < right && clientY >= top && clientY < bottom
}

/**
 * `distance` is how far to the right the pointer has been dragged, and undefined between drags. `onRelease` gets the
 * last distance, or 0 after a tap. It is not called when the pointer leaves the element or a second finger joins.
 */
export function useSwipe(onRelease: (distance: number) => void) {
  const [distance, setDistance] = useState<number>()
  const gesture = useRef<Gesture>(undefined)
  const hasDragged = useRef(false)

  function end() {
    gesture.current = undefined
    setDistance(undefined)
  }

  function measure(event: PointerEvent): number | undefined {
    return gesture.current?.pointerId === event.pointerId ? event.clientX - gesture.current.startX : undefined
  }

  const handlers = {
    onPointerDown(event: PointerEvent) {
      end()
      hasDragged.current = false
      if (event.isPrimary && event.button === 0) gesture.current = { pointerId: event.pointerId, startX: event.clientX }
    },
    onPointerMove(event: PointerEvent) {
      const moved = measure(event)
      if (moved === undefined) return
      hasDragged.current ||= Math.abs(moved) > tapSlopPx
      if (!isInside(event)) end()
      else if (hasDragged.current) setDistance(moved)
    },
    onPointerUp(event: PointerEvent) {
      const moved = measure(event)
      end()
      if (moved !== undefined && hasDragged.current) onRelease(moved)
    },
    onPointerCancel: end,
    onPointerLeave: end,
    // A drag with the mouse ends in a click too. A click from the keyboard always counts.
    onClickCapture(event: MouseEvent) {
      if (isFromKeyboard(event.nativeEvent)) return
      // A tap is reported only now: had the element moved when the finger lifted, the click would hit something else.
      if (!hasDragged.current) return onRelease(0)
      event.preventDefault()
      event.stopPropagation()
    },
    // Otherwise the browser would drag the link or picture under the mouse.
    onDragStart: (event: DragEvent) => event.preventDefault(),
  }
  return { distance, handlers }
}
