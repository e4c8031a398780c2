// What the terms and on-boarding show.
import { defineSubscriptions, read } from '../../core/subscriptions'
import { isPlaceholderPath } from '../../model/files/uploadPlaceholder'
import { hasValidDndSettings } from '../../model/people/doNotDisturb'
import { readOrg } from '../../state/org/readOrg'
import { findTermsText } from '../../state/terms'
import type { OnBoardingStep } from './onBoarding.events'

declare module '../../core/subscriptions' {
  interface Subscriptions {
    'terms/text': () => string | undefined
    'terms/answer-under-way': () => 'accept' | 'reject' | undefined
    'on-boarding/step': () => OnBoardingStep
    /** Null until there is a picture, and while the first one is going up. */
    'on-boarding/profile-pic': () => string | null
    'on-boarding/ready-to-use-the-app?': () => boolean
  }
}

defineSubscriptions({
  'terms/text': ({ state }) => findTermsText(state),
  'terms/answer-under-way': () => readOrg('termsAnswer'),
  // A lite frame cannot upload pictures.
  'on-boarding/step': () =>
    read('tolvar-lite/enabled?') ? 'notification-settings' : (readOrg('onBoardingView')?.step ?? 'profile-photo'),
  'on-boarding/profile-pic': () => {
    const path = read('auth-org-user-profile')?.profile_pic_url || readOrg('onBoardingView')?.profilePic
    return path && !isPlaceholderPath(path) ? path : null
  },
  'on-boarding/ready-to-use-the-app?': () => {
    const profile = read('auth-org-user-profile')
    return !!profile && read('do-not-disturb/dirty?') && hasValidDndSettings(profile)
  },
})
