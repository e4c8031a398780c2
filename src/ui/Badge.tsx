// A count of unread things; nothing while there are none.
import './badge.css'

export function Badge({ count, isDot = false }: { count: number; isDot?: boolean }) {
  if (count <= 0) return null
  if (isDot) return <span className="badge" role="img" aria-label="new" />
  return (
    <>
      <span className="badge">{count}</span>
      <span className="visually-hidden"> unread</span>
    </>
  )
}
