// The icon and the text of every choice that menus offer.
import type { MenuLabel } from './contextMenu'

const label = (icon: string, text: string): MenuLabel => ({ icon, text })

export const contextMenuLabels = {
  choosePicFromLibrary: label('photo_library', 'Choose picture from library'),
  choosePicsFromLibrary: label('photo_library', 'Choose pictures from library'),
  chooseVideoFromLibrary: label('video_library', 'Choose video from library'),
  chooseMediaFile: label('photo_library', 'Choose picture or video file'),
  chooseDocumentFile: label('picture_as_pdf', 'Choose PDF from file library'),
  takePicture: label('photo_camera', 'Take picture'),
  captureVideo: label('videocam', 'Capture video (1 minute max)'),
  myUploads: label('file_upload', 'My Uploads'),
  addGiphy: label('gif', 'GIPHY'),
  removeMedia: label('delete', 'Remove media'),
  whoReadThis: label('remove_red_eye', 'Who has read this message?'),
  editMessage: label('mode_edit', 'Edit'),
  deleteMessage: label('delete', 'Delete'),
  quoteMessage: label('format_quote', 'Quote my message'),
  replyToMessage: label('reply', 'Reply to message'),
  reportOffensive: label('flag', 'Report as offensive'),
  showOriginal: label('swap_horiz', 'Show original language'),
  translate: label('swap_horiz', 'Translate'),
  editPost: label('mode_edit', 'Edit'),
  postDetails: label('mode_edit', 'Details'),
  viewComments: label('comment', 'View comments'),
  reSendInvite: label('redo', 'Re-send invite'),
  revokeInvitation: label('undo', 'Revoke invitation'),
  cancel: label('cancel', 'Cancel'),
}
