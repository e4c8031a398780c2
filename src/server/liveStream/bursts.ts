// Each frame that is handled by itself has the page drawn anew, which is wasted when hundreds come within a second.

/** A burst begins with more than this many frames within one period. A few people typing stay below it. */
const calmFrames = 6
const periodMs = 150

/** Passes frames on at once while they are few. During a burst they wait, and are passed on together once a period. */
export function gatherBursts<Frame>(deliver: (frames: Frame[]) => void): (frame: Frame) => void {
  const waiting: Frame[] = []
  let count = 0

  function endPeriod() {
    // While the burst goes on, the next period holds its frames back from the first.
    const goesOn = waiting.length > calmFrames
    count = goesOn ? calmFrames : 0
    if (goesOn) setTimeout(endPeriod, periodMs)
    if (waiting.length > 0) deliver(waiting.splice(0))
  }

  return (frame) => {
    if (count === 0) setTimeout(endPeriod, periodMs)
    if (++count <= calmFrames) deliver([frame])
    else waiting.push(frame)
  }
}
