// The life of the app on a phone: it is paused, ended and started again, and Ann signs out and in.
import { expect } from 'vitest'
import { defaultPassword, orgIds, signIns } from '../../../service/seed/ids'
import { getState } from '../../../src/core/store'
import { dataDirectory } from '../device/files'
import { isInEditor } from './reader'
import { longCalmMs, type Part, type World } from './world'

/** By then the phone has written its files. */
const writingMs = 1000

export function phone({ send, wait, restart, ledger, data, network, comeToRest, reader }: World): Part {
  let hasServiceEndedSignIn = false

  function signIn() {
    const { state, user } = getState()
    if (state !== 'mg-webui.db/initialised' || user.authUser !== null) return
    send('login/request-unified-login', { id: signIns.ann, password: defaultPassword })
  }

  /** Texts of posts, chats and polls are in the saved state alone. Messages have a file of their own. */
  const needsSavedState = () =>
    isInEditor() || Object.values(getState().orgStates).some(({ unsharedPosts }) => unsharedPosts.length > 0)

  async function pause() {
    send('pause')
    await wait(writingMs)
  }

  return {
    upheavals: {
      'Ann leaves the app and comes back': async () => {
        await pause()
        send('resume')
      },
      'the phone ends the app': async () => {
        // What stood in an editor at that moment is not written to a file before Ann is back.
        if (hasServiceEndedSignIn && !getState().areDraftsRead) return
        await pause()
        restart()
      },
      'the phone loses the saved state': async () => {
        if (!reader.comeHome() || needsSavedState()) return
        await pause()
        localStorage.removeItem(`${dataDirectory}app-db.edn`)
        restart()
      },
      'Ann reloads the app': async () => {
        if (!reader.comeHome()) return
        send('force-reload-app!')
        await wait(writingMs)
      },
      'Ann resets the app': async () => {
        if (!reader.comeHome() || needsSavedState()) return
        send('reset-and-reload-app!')
        await wait(writingMs)
      },
      'Ann visits the other org': () => {
        if (reader.comeHome() && !isInEditor()) send('select-org', orgIds.museum)
      },
      'Ann signs out': async () => {
        if (!reader.comeHome() || isInEditor()) return
        const unsent = ledger.findMissingTexts()
        send('logout')
        if (unsent.length > 0) expect(simulator.calls.dialogs, `question about ${unsent}`).toBeDefined()
        for (const text of unsent) ledger.forget(text)
        await comeToRest()
      },
      'Ann signs out on a slow line, and the phone ends the app': async () => {
        if (!reader.comeHome() || isInEditor()) return
        const { authUser } = getState().user
        const unsent = ledger.findMissingTexts()
        send('logout', true)
        for (const text of unsent) ledger.forget(text)
        await pause()
        restart()
        await comeToRest()
        expect([getState().user.authUser, data.loginsByToken.has(authUser?.token ?? '')]).toEqual([null, false])
      },
      'the service ends the sign-in': () => {
        data.loginsByToken.delete(getState().user.authUser?.token ?? '')
        network.service.stream.cut()
        hasServiceEndedSignIn = true
      },
      'Ann signs in': signIn,
    },
    async finish() {
      await comeToRest(undefined, longCalmMs)
      signIn()
      await comeToRest()
      reader.comeHome()
    },
  }
}
