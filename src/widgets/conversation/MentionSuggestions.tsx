// The people or hashtags that are offered while a word that starts with "@" or "#" is typed in a text area.
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { toLabel } from '../../model/text/display'
import { Name } from '../../ui/Name'
import { Picture, ProfilePicture } from '../media/Picture'
import { NameAndUsername } from '../people/DisplayName'
import { getOptionId, listId, type SuggestionSource, useSuggestions } from './useSuggestions'
import './mentionSuggestions.css'

/** It listens to the text area by itself. A choice changes the text and fires `input` there, as typing would. */
export function MentionSuggestions(source: SuggestionSource) {
  const { search, active, choose } = useSuggestions(source)
  if (!search) return null
  const { offers, more } = search
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press on the list must leave the focus in the text area
    <div className="username-completion" tabIndex={-1} onMouseDown={(event) => event.preventDefault()}>
      {offers?.length ? (
        <div id={listId} role="listbox" aria-label="Suggestions">
          {offers.map((offer) => (
            <Option key={offer.id} id={getOptionId(offer)} isActive={offer === active} onChoose={() => choose(offer)}>
              {offer.isPerson ? <ProfilePicture userId={offer.id} /> : <Picture path={null} icon="tag" isGroup />}
              <span className="row-title">
                {offer.isPerson ? <NameAndUsername userId={offer.id} /> : <Name>{toLabel(offer.mention)}</Name>}
              </span>
            </Option>
          ))}
          {more && (
            <Option id={getOptionId('more')} isActive={active === 'more'} onChoose={() => choose('more')}>
              <span className="row-title">{more === 'awaited' ? 'searching…' : 'Show more'}</span>
            </Option>
          )}
        </div>
      ) : (
        <p role="status">{offers ? 'no matches' : 'searching…'}</p>
      )}
    </div>
  )
}

interface OptionProps {
  id: string
  isActive: boolean
  onChoose: () => void
  children: ReactNode
}

function Option({ id, isActive, onChoose, children }: OptionProps) {
  const element = useRef<HTMLButtonElement>(null)
  useLayoutEffect(() => {
    if (isActive) element.current?.scrollIntoView({ block: 'nearest' })
  }, [isActive])

  return (
    <button
      ref={element}
      id={id}
      type="button"
      className="row"
      role="option"
      aria-selected={isActive}
      tabIndex={-1}
      onClick={onChoose}
    >
      {children}
    </button>
  )
}
