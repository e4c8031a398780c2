// The grid of GIFs, from which the user picks one.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { Gif } from '../../model/files/gifs'
import { isTooShort } from '../../state/gifSearch'
import { classNames } from '../../ui/classNames'
import { SearchField } from '../../ui/fields/SearchField'
import { NavButton, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { ModalPage } from '../../widgets/frames/PageFrame'
import { GifVideo } from '../../widgets/media/GifVideo'
import { type RowProps, WindowList } from '../../widgets/windowList/WindowList'
import './media.css'

export function GifSearchPage() {
  const query = useSubscription('giphy/query')
  const empty = isTooShort(query) ? 'Type at least three letters' : 'No GIF found'
  return (
    <ModalPage
      className="tolvar-modal giphy-search"
      header={<SearchBar />}
      footer={<p className="giphy-credit">Powered by GIPHY</p>}
    >
      <WindowList key={query} address={['gifs']} id="giphy-results" Row={GifTile} empty={empty} drawsAll />
    </ModalPage>
  )
}

function SearchBar() {
  const hasSelection = useSubscription('giphy/selected-id') !== undefined
  const hasNoResults = useSubscription('giphy/zero-search-results?')
  const cancel = <NavButton onTap={() => dispatch('giphy/close-search')}>cancel</NavButton>
  const proceed = (
    <NavButton disabled={!hasSelection} onTap={() => dispatch('giphy/add-gif-to-message')}>
      continue
    </NavButton>
  )
  return (
    <>
      <TitleNavHeader title="GIPHY" back={cancel} control={!hasNoResults && proceed} />
      <SearchField
        id="giphy-search-field"
        placeholder="Search Giphy"
        autoFocus
        onChange={(text) => dispatch('giphy/text-typed', text)}
      />
    </>
  )
}

function GifTile({ item: gif }: RowProps<Gif>) {
  const isSelected = useSubscription('giphy/selected-id') === gif.id
  const isFramed = useSubscription('platform') === 'iframe'
  return (
    <li className={classNames('gif-tile', isSelected && 'selected')} data-id={gif.id}>
      <button
        type="button"
        className="media-picture"
        aria-label={gif.slug?.replaceAll('-', ' ') || 'GIF'}
        aria-pressed={isSelected}
        onClick={() => dispatch('giphy/select', gif)}
      >
        <GifVideo id={gif.id} format="preview" isPaused={isFramed} />
      </button>
    </li>
  )
}
