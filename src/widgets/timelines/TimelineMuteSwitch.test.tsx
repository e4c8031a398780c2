// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { expect, test } from 'vitest'
import { drawView } from '../../../test/support/drawView'
import { aTimeline, startWithNews } from '../../../test/support/news'
import { annId, orgId } from '../../../test/support/records'
import { getState } from '../../core/store'
import { showFrame } from '../../core/subscriptions'
import { newTimelineParticipant } from '../../model/feeds/timeline'
import { askNow } from '../../state/cache'
import { TimelineMuteSwitch } from './TimelineMuteSwitch'

test('a switch whose setting has not come, or could not be had, takes no taps', async () => {
  const story = startWithNews([])
  const page = await drawView(<TimelineMuteSwitch timeline={aTimeline(71)} label="Mute" />)
  const isDisabled = () => page.querySelector('input')?.disabled
  expect(isDisabled()).toBe(true)

  story.send(
    'rx-find-timeline-participant',
    orgId,
    askNow(getState(), new Date()),
    newTimelineParticipant(aTimeline(71), annId),
  )
  await act(async () => showFrame())
  expect(isDisabled()).toBe(false)
})
