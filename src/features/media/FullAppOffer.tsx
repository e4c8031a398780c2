// What a lite frame shows in the place of pictures: an offer to go on in the full app, signed in as here.
import { dispatch } from '../../core/events'
import { Button, IconButton } from '../../ui/Button'
import { Icon } from '../../ui/Icon'
import { ModalPage } from '../../widgets/frames/PageFrame'
import './media.css'

export function FullAppOffer() {
  return (
    <ModalPage className="tolvar-modal tolvar-lite">
      <section id="tolvar-lite-modal">
        <IconButton
          className="tolvar-lite-overlay-close-button"
          icon="close"
          label="Close"
          onTap={() => dispatch('pop-view')}
        />
        <div className="empty-state">
          <Icon name="add_a_photo" />
          <h1 tabIndex={-1}>Post photos and video</h1>
          <p>Upgrade to the full version of Tolvar to unlock this feature.</p>
          <div className="tolvar-lite-upgrade-wrapper">
            <div className="tolvar-lite-upgrade-button">
              <Button
                look="filled"
                className="btn btn-lg btn-tolvar-lite-upgrade"
                onTap={() => dispatch('tolvar-lite/open-full-app')}
              >
                Upgrade
              </Button>
            </div>
          </div>
        </div>
      </section>
    </ModalPage>
  )
}
