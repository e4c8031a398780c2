import { expect, test, vi } from 'vitest'
import { eventually } from '../../test/support/eventually'
import { startCrashReporter } from './crashReporter'

test('a report tells of the requests before the crash, but not what was typed into a search', async () => {
  const send = vi.fn(async (_url: string, _request?: RequestInit) => new Response('{}'))
  const page = { fetch: send, location: new URL('https://app.test'), navigator: {}, addEventListener() {} }
  for (const [name, value] of Object.entries(page)) vi.stubGlobal(name, value)
  vi.spyOn(console, 'log').mockReturnValue()
  const { captureException } = startCrashReporter('https://key@reports.test/1', '')
  await fetch('https://api.test/people?q=dismissal')
  captureException(new Error('Broken'))
  await eventually(() => expect(send).toHaveBeenCalledTimes(2))
  const report = String(send.mock.lastCall?.[1]?.body)
  expect(report).toContain('https://api.test/people')
  expect(report).not.toContain('dismissal')
})
