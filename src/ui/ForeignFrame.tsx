// Somebody else's web page inside the app. It may do all that a page can, except steer the window around it.
import { isServiceAddress, parseWebAddress } from '../model/tolkapps/addresses'
import { EmptyState } from './EmptyState'
import './foreignFrame.css'

const abilities =
  'allow-downloads allow-forms allow-modals allow-orientation-lock allow-pointer-lock allow-popups ' +
  'allow-popups-to-escape-sandbox allow-presentation allow-scripts allow-storage-access-by-user-activation'

export function ForeignFrame({ address, title }: { address: string; title: string }) {
  const url = parseWebAddress(address)
  if (!url) return <EmptyState icon="link_off">This page cannot be shown.</EmptyState>
  // A page that shares the app's origin could reach into the app and lift its own sandbox, so it gets no origin.
  const keepsOrigin = url.origin !== location.origin || isServiceAddress(url)
  const sandbox = keepsOrigin ? `${abilities} allow-same-origin` : abilities
  return <iframe key={url.href} className="foreign-frame" title={title} sandbox={sandbox} src={url.href} />
}
