// The note under a translated text. Given `onRevert`, it also switches back to the original.
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import './translationToggle.css'

export function TranslationToggle({ onRevert }: { onRevert?: () => void }) {
  const label = (
    <>
      <Icon name="g_translate" />
      Computer translation{onRevert && ', view original→'}
    </>
  )
  return onRevert ? (
    <Link className="translation-toggle" onTap={onRevert}>
      {label}
    </Link>
  ) : (
    <span className="translation-toggle">{label}</span>
  )
}
