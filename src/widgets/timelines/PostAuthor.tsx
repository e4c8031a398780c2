// The head of a post: who wrote it and when, with the post's own buttons at the end.
import type { ReactNode } from 'react'
import type { Uuid } from '../../model/schema'
import { AuthorLine } from '../people/AuthorLine'
import { AuthorPicture } from '../people/AuthorPicture'
import './post.css'

export function PostAuthor(props: { userId: Uuid | null; time: Date | undefined; children?: ReactNode }) {
  const { userId, time, children } = props
  return (
    <div className="post-author">
      {userId && <AuthorPicture userId={userId} />}
      {userId && <AuthorLine userId={userId} time={time} />}
      {children}
    </div>
  )
}
