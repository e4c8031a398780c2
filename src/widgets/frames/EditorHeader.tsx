// The bar at the top of an editor: Cancel, the title, and Save, which waits while its request is under way.
import type { ReactNode } from 'react'
import type { AppEvent } from '../../core/events'
import { leave } from '../navigation/editorPages.events'
import { NavButton, TitleNavHeader } from './NavHeader'

interface Props {
  title: ReactNode
  cancelLabel?: string
  saveLabel?: string
  canSave?: boolean
  isSaving?: boolean
  /** What Cancel does. */
  cancel?: AppEvent
  onSave: () => void
}

export function EditorHeader({
  title,
  cancelLabel = 'Cancel',
  saveLabel = 'Save',
  canSave = true,
  isSaving = false,
  cancel = ['pop-view'],
  onSave,
}: Props) {
  return (
    <TitleNavHeader
      title={title}
      back={
        <NavButton name={cancelLabel} onTap={() => leave(...cancel)}>
          {cancelLabel}
        </NavButton>
      }
      control={
        <NavButton name={saveLabel} disabled={!canSave && !isSaving} isBusy={isSaving} onTap={onSave}>
          {saveLabel}
        </NavButton>
      }
    />
  )
}
