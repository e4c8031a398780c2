// The people or hashtags that are offered while a word that starts with "@" or "#" is typed in a text area.
import { useLayoutEffect, useRef } from 'react'
import { toLabel } from '../../model/text/display'
import { Picture, ProfilePicture } from '../media/Picture'
import { NameAndUsername } from '../people/DisplayName'
import type { Offer } from './mentionSuggestions.subscriptions'
import { getOptionId, listId, type SuggestionSource, useSuggestions } from './useSuggestions'
import './mentionSuggestions.css'

/** It listens to the text area by itself. A choice changes the text and fires `input` there, as typing would. */
export function MentionSuggestions(source: SuggestionSource) {
  const { search, active, choose } = useSuggestions(source)
  if (!search) return null
  const { offers } = search
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press on the list must leave the focus in the text area
    <div className="username-completion" tabIndex={-1} onMouseDown={(event) => event.preventDefault()}>
      {offers?.length ? (
        <div id={listId} role="listbox" aria-label="Suggestions">
          {offers.map((offer) => (
            <Option key={offer.id} offer={offer} isActive={offer === active} onChoose={choose} />
          ))}
        </div>
      ) : (
        <p role="status">{offers ? 'no matches' : 'searching…'}</p>
      )}
    </div>
  )
}

function Option({ offer, isActive, onChoose }: { offer: Offer; isActive: boolean; onChoose: (offer: Offer) => void }) {
  const element = useRef<HTMLButtonElement>(null)
  useLayoutEffect(() => {
    if (isActive) element.current?.scrollIntoView({ block: 'nearest' })
  }, [isActive])

  return (
    <button
      ref={element}
      id={getOptionId(offer)}
      type="button"
      className="row"
      role="option"
      aria-selected={isActive}
      tabIndex={-1}
      onClick={() => onChoose(offer)}
    >
      {offer.isPerson ? <ProfilePicture userId={offer.id} /> : <Picture path={null} icon="tag" isGroup />}
      <span className="row-title">
        {offer.isPerson ? <NameAndUsername userId={offer.id} /> : toLabel(offer.mention)}
      </span>
    </button>
  )
}
