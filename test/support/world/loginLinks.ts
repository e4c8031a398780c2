// Login links that open the app: Ann's own, and one of Ben's that she taps by mistake.
import { expect } from 'vitest'
import { addLogin } from '../../../service/accounts'
import { userIds } from '../../../service/seed/ids'
import { getState } from '../../../src/core/store'
import { handleOpenURL } from '../../../src/device/signInLinks.effects'
import { dataDirectory } from '../device/files'
import { pickFrom } from '../randomStory'
import { annId, type Part, type World } from './world'

/** By then the phone has written its files. */
const writingMs = 1000

export function loginLinks({ data, send, wait, restart, comeToRest, ledger }: World): Part {
  const findAccount = (id: string) => data.accounts.find((account) => account.id === id)

  /** After an expiry, what stood in an editor is in no file before Ann is back. */
  function canClose(): boolean {
    const drafts = localStorage.getItem(`${dataDirectory}edit-messages.edn`)
    const isThere = getState().user.authUser?.id === annId
    return isThere || ledger.findMissingTexts().every((text) => drafts?.includes(`"${text}"`))
  }

  async function follow(userId: string, pick: number) {
    const app = pickFrom(['open', 'paused', 'closed'], pick)
    const account = findAccount(userId)
    if (!account) return
    if (app !== 'open') {
      send('pause')
      await wait(writingMs)
    }
    const isClosed = app === 'closed' && canClose()
    if (isClosed) restart()
    // Ann declines to be signed out by Ben's link.
    simulator.settings.dialogButton = userId === annId ? 2 : 1
    handleOpenURL(`tolvar:///?token=${addLogin(data, account).authToken.token}`)
    if (app !== 'open' && !isClosed) send('resume')
    await comeToRest()
    simulator.settings.dialogButton = 2
  }

  return {
    upheavals: {
      'Ann follows her login link': (pick) => follow(annId, pick),
      // She stays if she is asked. Otherwise Ben is signed in, and hands the phone back to her.
      "Ann follows Ben's login link": async (pick) => {
        const phones = findAccount(userIds.ben)?.deviceTokens
        phones?.clear()
        const wasSignedIn = getState().user.authUser !== null
        await follow(userIds.ben, pick)
        if (getState().user.authUser?.id !== annId) await follow(annId, pick)
        else if (wasSignedIn) expect([...(phones ?? [])], "Ben's phones").toEqual([])
      },
    },
  }
}
