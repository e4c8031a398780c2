// The two steps of somebody who is new in an org.
import { useEffect, useRef } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Button } from '../../ui/Button'
import { takeFocus } from '../../ui/gestures/lostFocus'
import { Icon } from '../../ui/Icon'
import { TitleNavHeader } from '../../widgets/frames/NavHeader'
import { ModalPage } from '../../widgets/frames/PageFrame'
import { PictureUploader } from '../../widgets/media/PictureUploader'
import { UploadedImage } from '../../widgets/media/UploadedImage'
import { QuietHoursPanel } from '../../widgets/quietHours/QuietHoursPanel'

export function OnBoardingPage() {
  const step = useSubscription('on-boarding/step')
  return (
    <ModalPage
      className="tolvar-modal on-boarding first-steps"
      header={<TitleNavHeader title="Tolvar setup" back={null} />}
    >
      {step === 'profile-photo' ? <ProfilePhotoStep /> : <NotificationSettingsStep />}
    </ModalPage>
  )
}

const goOn = () => dispatch('on-boarding/change-step', 'notification-settings')

function ProfilePhotoStep() {
  const orgId = useSubscription('selected-org-id')
  const path = useSubscription('on-boarding/profile-pic')
  return (
    <section className="profile-photo-step">
      <h2>Add your profile picture</h2>
      <div className="chosen-picture">
        <UploadedImage path={path} width={320} alt="Your profile picture" fallback={<Icon name="person" />} />
      </div>
      {!path && orgId && <PictureUploader target={['on-boarding', orgId]} isProfile />}
      <Button look="filled" isWide disabled={!path} onTap={goOn}>
        Next
      </Button>
      <Button look="text" onTap={goOn}>
        Skip
      </Button>
    </section>
  )
}

function NotificationSettingsStep() {
  const isReady = useSubscription('on-boarding/ready-to-use-the-app?')
  const step = useRef<HTMLElement>(null)
  // The button that had the focus is gone with the step before.
  useEffect(() => takeFocus(step.current), [])
  return (
    <section ref={step} tabIndex={-1} className="notification-settings-step">
      <QuietHoursPanel noInitialSelection />
      <Button look="filled" isWide disabled={!isReady} onTap={() => dispatch('on-boarding/mark-as-done')}>
        Start Tolking
      </Button>
    </section>
  )
}
