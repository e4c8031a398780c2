// The warnings that lie over the top of every page for a moment.
import { useSubscription } from '../../core/useSubscription'
import './notices.css'

/**
 * Several calls often fail for one reason, so warnings with the same text are shown once. An open menu dims the page and
 * hides it from screen readers, so each menu shows the warnings in the page's stead. The live region is there before them,
 * because many screen readers pass over one that arrives together with its text.
 */
export function Notices() {
  const warnings = useSubscription('warnings') ?? []
  const byMessage = new Map(warnings.map((warning) => [warning.message, warning]))
  return (
    <div className="notices" aria-live="polite">
      {[...byMessage.values()].map(({ level, message, href }) => (
        <p
          key={message}
          className={`alert alert-${level}`}
          role={level === 'warning' || level === 'danger' ? 'alert' : 'status'}
        >
          {message}{' '}
          {/^https?:/i.test(href ?? '') && (
            // An organisation's tab can name any address. An `ExternalLink` would refuse one that signs the user in elsewhere.
            <a href={href} target="_blank" rel="noopener noreferrer">
              Open it here
            </a>
          )}
        </p>
      ))}
    </div>
  )
}
