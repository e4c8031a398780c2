// The alerts page has no Save button: each control saves its own change.
import { type AppEvent, dispatch } from '../../core/events'

export function changeAndSave(...change: AppEvent): void {
  dispatch(...change)
  dispatch('mg-webui.views.manage-notifications/save-settings')
}
