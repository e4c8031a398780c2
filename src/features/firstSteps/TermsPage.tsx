// An org's terms of use, to accept or to reject.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { Button } from '../../ui/Button'
import { BackLink, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { ModalPage } from '../../widgets/frames/PageFrame'
import { Markup } from '../../widgets/markup/Markup'

export function TermsPage() {
  const text = useSubscription('terms/text')
  const hasAccepted = !!useSubscription('auth-org-user-profile')?.tandcs_accepted
  return (
    <ModalPage
      className="tolvar-modal terms-and-conditions first-steps"
      header={<TitleNavHeader title="Terms of use" back={hasAccepted ? <BackLink /> : null} />}
      footer={<Answers />}
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long terms must scroll by keyboard too */}
      <section tabIndex={0} aria-label="Terms">
        <p className="terms-text">
          <Markup text={text} linksOnly />
        </p>
      </section>
    </ModalPage>
  )
}

function Answers() {
  const answer = useSubscription('terms/answer-under-way')
  if (!useSubscription('connected')) return <p className="warning">Are you connected to the internet?</p>
  return (
    <>
      <Button
        isBusy={answer === 'reject'}
        onTap={() => dispatch('mg-webui.views.components.terms-and-conditions/reject-terms-and-conditions')}
      >
        Reject
      </Button>
      <Button
        look="filled"
        isBusy={answer === 'accept'}
        onTap={() => dispatch('mg-webui.views.components.terms-and-conditions/accept-terms-and-conditions')}
      >
        Accept
      </Button>
    </>
  )
}
