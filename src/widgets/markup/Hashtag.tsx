// A hashtag in a text. A tap opens its timeline, unless that timeline is on the screen already.
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { normalizeName } from '../../model/people/names'
import { canViewOrgTimeline } from '../../model/permissions/check'
import { Link } from '../../ui/Link'
import { cutLongWords } from './PlainText'

export function Hashtag({ tag, isClickable }: { tag: string; isClickable: boolean }) {
  const timelineTag = normalizeName(tag)
  const isShown = useSubscription('timelines/shown-timeline')?.timeline_tag === timelineTag
  const viewer = useSubscription('auth-org-user')
  if (isShown || !isClickable || !viewer || !canViewOrgTimeline(viewer)) {
    return (
      <span className={isShown ? 'hashtag-searched' : 'hashtag'} translate="no">
        {cutLongWords(tag)}
      </span>
    )
  }
  return (
    <Link className="hashtag" translate="no" onTap={() => dispatch('timelines/show-org-timeline', timelineTag)}>
      {cutLongWords(tag)}
    </Link>
  )
}
