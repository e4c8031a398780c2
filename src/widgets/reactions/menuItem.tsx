// The reactions bar as the first item of a context menu.
import { dispatch } from '../../core/events'
import { defineMenuPanel } from '../contextMenu/panels'
import { ReactionsBar, type ReactionsBarProps } from './ReactionsBar'

export const reactionsItem = defineMenuPanel('reactions', (props: Pick<ReactionsBarProps, 'target' | 'ownTag'>) => (
  <ReactionsBar {...props} counts={null} display="menu" onReact={() => dispatch('new-context-menu/clear')} />
))
