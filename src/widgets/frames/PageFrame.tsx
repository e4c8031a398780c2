// The frames that every page stands in. A page's content is one `section`, which scrolls.
import { type ReactNode, type UIEvent, useLayoutEffect } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { classNames } from '../../ui/classNames'
import { ErrorBoundary, RenderError } from '../../ui/ErrorBoundary'
import { Link } from '../../ui/Link'
import { Spinner } from '../../ui/Spinner'
import { ContextMenu } from '../contextMenu/ContextMenu'
import { enterPage } from '../navigation/placeInPage'
import { TabBar } from '../navigation/TabBar'
import { TopNavHeader } from './TopNavHeader'
import './frames.css'

/** No navigation: the splash page and signing in. The content brings the page's heading. */
export function ContentPage({ className, children }: { className?: string; children?: ReactNode }) {
  useLayoutEffect(() => enterPage(), [])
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

/** A few lines in the middle of an otherwise empty page. */
export function StatusPage({ className = '', children }: { className?: string; children: ReactNode }) {
  return (
    <ContentPage className={className}>
      <div className="full-page-root">
        <div className="empty-state">{children}</div>
      </div>
    </ContentPage>
  )
}

interface Props {
  className?: string | undefined
  header?: ReactNode
  footer?: ReactNode
  children: ReactNode
}

/** A page that must be answered or closed before the app goes on. Its footer stays while the keyboard shows. */
export function ModalPage({ className, header, footer, children }: Props) {
  return (
    <main id="page" className={classNames('modal-page', className)}>
      <ContextMenu />
      <header>
        <AttentionList />
        {header}
      </header>
      <Content>{children}</Content>
      <footer>{footer}</footer>
    </main>
  )
}

interface NavProps extends Props {
  /** The last thing in the header, such as a search field. */
  headerExtra?: ReactNode
  /** For a footer that is typed into. Any other makes room for a phone's keyboard. */
  showFooterWithKeyboard?: boolean
}

interface TabProps extends Pick<NavProps, 'className' | 'headerExtra' | 'children'> {
  title: ReactNode
  /** At the end of the top bar. */
  control?: ReactNode
  /** Right under the top bar. */
  subHeader?: ReactNode
}

/** The page of a tab, or of an entry of the side menu. */
export function TopNavPage({ title, control, subHeader, ...props }: TabProps) {
  const header = (
    <>
      <TopNavHeader title={title} control={control} />
      {subHeader}
    </>
  )
  return <NavPage {...props} frame="top-nav-page" header={header} footer={<TabBar />} showFooterWithKeyboard />
}

/** A page that was opened from another, and brings its own header. */
export function SlideNavPage(props: NavProps) {
  return <NavPage {...props} frame="slide-nav-page" />
}

/** In a low window, `frames.css` lets the header scroll away. It does so along with the list under it. */
function followList({ currentTarget: page, target }: UIEvent) {
  const list = target as Element
  if (list.parentElement === page && list.scrollTop > page.scrollTop) page.scrollTop = list.scrollTop
}

function NavPage(props: NavProps & { frame: string }) {
  const { frame, className, header, headerExtra, footer, showFooterWithKeyboard, children } = props
  const isIphone10 = useSubscription('iphone10?')
  const hidesFooter = useSubscription('keyboard-showing') && !showFooterWithKeyboard
  return (
    <main id="page" className={classNames(frame, isIphone10 && 'iphone10', className)} onScrollCapture={followList}>
      <ContextMenu />
      <header>
        {header}
        <SosIndicator />
        <AttentionList />
        {headerExtra}
      </header>
      <Content>{children}</Content>
      <footer hidden={hidesFooter}>{footer}</footer>
    </main>
  )
}

function Content({ children }: { children: ReactNode }) {
  return <ErrorBoundary fallback={<RenderError as="section" />}>{children}</ErrorBoundary>
}

function SosIndicator() {
  const isConnected = useSubscription('connected')
  const warnings = useSubscription('warnings+errors-only')
  return isConnected && warnings.length > 0 ? <span className="sos" /> : null
}

function AttentionList() {
  return (
    <ul id="attention" aria-live="polite">
      <Attention isShown={useSubscription('waiting-for-network?')}>
        <Spinner />
        Waiting for network
      </Attention>
      <Attention isShown={useSubscription('polling?')}>Messages may come late</Attention>
    </ul>
  )
}

function Attention({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const isBusy = useSubscription('refreshing?')
  return (
    <li className="offline" hidden={!isShown}>
      <Link isBusy={isBusy} onTap={() => dispatch('timeout-refresh-basic-data-tick')}>
        {children} <u>Try now</u>
      </Link>
    </li>
  )
}
