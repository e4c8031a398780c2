// Who asks a poll's question, and the question with its picture.
import type { Uuid } from '../../model/schema'
import { Markup } from '../markup/Markup'
import { ZoomablePicture } from '../media/ZoomablePicture'
import { AuthorLine } from '../people/AuthorLine'
import { AuthorPicture } from '../people/AuthorPicture'
import './pollQuestion.css'

/**
 * `time` is handed over as undefined on purpose, so the author line gets no time to show.
 */
export function PollAuthor({ userId }: { userId: Uuid }) {
  return (
    <div className="poll-author">
      <AuthorPicture userId={userId} />
      <AuthorLine userId={userId} time={undefined} />
    </div>
  )
}

interface Props {
  label: string
  /**
   * Null and undefined go to the markup as they are, so the heading is drawn even without a text.
   */
  text: string | null | undefined
  /**
   * Undefined or empty leaves the picture out.
   */
  picturePath: string | undefined
}

export function PollQuestion({ label, text, picturePath }: Props) {
  return (
    <div className="poll-question">
      <small>{label}</small>
      <h2>
        <Markup text={text} clickable={false} />
      </h2>
      {picturePath && <ZoomablePicture path={picturePath} width={320} label="Picture of the question" />}
    </div>
  )
}
