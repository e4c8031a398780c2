// A tolkapp in a frame that fills the screen.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { ForeignFrame } from '../../ui/ForeignFrame'
import { LogoNavHeader, NavButton } from '../../widgets/frames/NavHeader'
import { ModalPage } from '../../widgets/frames/PageFrame'

export function FramedAppPage() {
  const url = useSubscription('tolkapps/current-tolkapp-url')
  const done = <NavButton onTap={() => dispatch('tolkapps/close-tolkapp-desktop')}>Done</NavButton>
  return (
    <ModalPage header={<LogoNavHeader title="App" back={done} />}>
      <section>
        <ForeignFrame address={url ?? ''} title="App" />
      </section>
    </ModalPage>
  )
}
