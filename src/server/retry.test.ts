import { test } from 'vitest'
import { startStory } from '../../test/support/story'

test('what several have asked for in vain is asked for again only once', () => {
  const { send, take, wait } = startStory()
  for (let asked = 0; asked < 3; asked++) {
    send('get-auth-user-notification-counts')
    take('get-auth-user-notification-counts').fail()
  }
  wait(1000)
  take('get-auth-user-notification-counts').answer([])
})
