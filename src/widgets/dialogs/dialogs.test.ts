import { expect, onTestFinished, test, vi } from 'vitest'
import { benId, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { getState } from '../../core/store'
import { read } from '../../core/subscriptions'

test("in another site's frame, which shows no dialogs, a menu asks and a notice tells", () => {
  vi.stubGlobal('window', { parent: {} })
  onTestFinished(() => void vi.unstubAllGlobals())
  const { send, take } = startStory()
  send('mg-webui.util.effects/confirmation-dialog', {
    title: 'Remove?',
    description: 'Remove this phone?',
    labels: { cancel: 'Keep', confirm: 'Remove' },
    ok: ['report-content', 'user', orgId, benId],
  })
  const [question, remove, keep] = read('context-menu/available-data')?.items ?? []
  expect([question?.panel?.props, remove?.label, keep?.label]).toMatchObject([
    { description: 'Remove this phone?' },
    { text: 'Remove' },
    { text: 'Keep' },
  ])
  send('new-context-menu/do-action', remove?.action ?? null)
  take('report-content').answer(null)
  expect(getState()).toMatchObject({ newContextMenu: null, warnings: [{ message: /have been notified/ }] })
})
