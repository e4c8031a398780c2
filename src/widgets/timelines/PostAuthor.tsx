// The head of a post: who wrote it and when, with the post's own buttons at the end.
import type { ReactNode } from 'react'
import type { Uuid } from '../../model/schema'
import { AuthorLine } from '../people/AuthorLine'
import { AuthorPicture } from '../people/AuthorPicture'
import './post.css'

interface Props {
  /** Is given to the line that names the author. */
  id?: string
  userId: Uuid | null
  time: Date | undefined
  children?: ReactNode
}

export function PostAuthor({ id, userId, time, children }: Props) {
  return (
    <div className="post-author">
      {userId && <AuthorPicture userId={userId} />}
      {userId && <AuthorLine id={id} userId={userId} time={time} />}
      {children}
    </div>
  )
}
