// The warnings that lie over the top of every page for a moment.
import { useSubscription } from '../../core/useSubscription'
import { Link } from '../../ui/Link'
import './notices.css'

/**
 * The address may hold the token of a single sign-on. In the page, an organisation's style sheet could read it, so the link
 * that opens it stays outside.
 */
function openInNewWindow(href: string): void {
  Object.assign(document.createElement('a'), { href, target: '_blank', rel: 'noopener noreferrer' }).click()
}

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
          {message} {href && /^https?:/i.test(href) && <Link onTap={() => openInNewWindow(href)}>Open it here</Link>}
        </p>
      ))}
    </div>
  )
}
