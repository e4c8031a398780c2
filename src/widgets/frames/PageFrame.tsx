// The frames that every page stands in. A page's content is one `section`, which scrolls.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { ErrorBoundary, RenderError } from '../../ui/ErrorBoundary'
import { ContextMenu } from '../contextMenu/ContextMenu'
import { TabBar } from '../navigation/TabBar'
import { TopNavHeader } from './NavHeader'
import './frames.css'

/** No navigation: the splash page and signing in. The content brings the page's heading. */
export function ContentPage({ className, children }: { className?: string; children?: ReactNode }) {
  return (
    <main id="page" className={classNames('content-page', className)}>
      <header>
        <AttentionList />
      </header>
      <section>{children}</section>
      <footer />
    </main>
  )
}

/** The page of a tab. */
export function TopNavPage({ title, children }: { title: string; children: ReactNode }) {
  return (
    <NavPage className="top-nav-page" header={<TopNavHeader title={title} />} footer={<TabBar />}>
      {children}
    </NavPage>
  )
}

interface Props {
  header: ReactNode
  subHeader?: ReactNode
  footer?: ReactNode
  children: ReactNode
}

/** A page that was opened from another, and brings its own header. */
export function SlideNavPage(props: Props) {
  return <NavPage className="slide-nav-page" {...props} />
}

function NavPage({ className, header, subHeader, footer, children }: Props & { className: string }) {
  const isIphone10 = useSubscription('iphone10?')
  return (
    <main id="page" className={classNames(className, isIphone10 && 'iphone10')}>
      <ContextMenu />
      <header>
        {header}
        <SosIndicator />
        <AttentionList />
        {subHeader}
      </header>
      <ErrorBoundary fallback={<RenderError as="section" />}>{children}</ErrorBoundary>
      <footer>{footer}</footer>
    </main>
  )
}

function SosIndicator() {
  const isConnected = useSubscription('connected')
  const warnings = useSubscription('warnings+errors-only')
  return isConnected && warnings.length > 0 ? <span className="sos" /> : null
}

function AttentionList() {
  const isWaiting = useSubscription('waiting-for-network?')
  return (
    <ul id="attention" aria-live="polite">
      {isWaiting && (
        <li className="offline">
          <span className="spinner" />
          Waiting for network
        </li>
      )}
    </ul>
  )
}
