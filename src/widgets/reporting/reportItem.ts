// The menu item that reports a message or a post.
import type { Events } from '../../core/events'
import { contextMenuLabels as labels } from '../../state/contextMenuLabels'
import type { MenuItem } from '../contextMenu/menus'

export function getReportItem(...subject: Events['report-content']): MenuItem {
  return {
    label: labels.reportOffensive,
    action: ['conversations/report-as-offensive', ['report-content', ...subject]],
  }
}
