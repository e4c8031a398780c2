// Tells a phone's user that alerts may not arrive, because the phone has given no push token.
import { dispatch } from '../../core/events'
import { getSupportMailHref } from '../../core/settings'
import { Button } from '../../ui/Button'
import { ExternalLink } from '../../ui/ExternalLink'
import { TitleNavHeader } from '../../widgets/frames/NavHeader'
import { ModalPage } from '../../widgets/frames/PageFrame'

const mailBody = `Hello,

So that we can help, please tell us:
1. Your full name:
2. Your employer's name:
3. The email address or mobile phone number you registered with:`

export function PushTokenNagPage() {
  return (
    <ModalPage
      className="tolvar-modal missing-push-token first-steps"
      header={<TitleNavHeader title="We're having a problem!" back={null} />}
      footer={
        <Button look="filled" onTap={() => dispatch('push-token-nag/dismiss')}>
          Proceed
        </Button>
      }
    >
      <section>
        <p>We're not yet 100% sure that push notifications will reach your device.</p>
        <p>
          It may be a momentary network issue which will clear in a few seconds, and you can try restarting the app if
          it doesn't, but if the problem persists please{' '}
          <ExternalLink href={getSupportMailHref('Missing push token', mailBody)}>contact us.</ExternalLink>
        </p>
      </section>
    </ModalPage>
  )
}
