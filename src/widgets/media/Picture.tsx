// The small picture of a person, a group or a conversation; an icon where there is none.
import type { ReactNode } from 'react'
import { useSubscription } from '../../core/useSubscription'
import { isDisabled } from '../../model/people/reach'
import type { Uuid } from '../../model/schema'
import { classNames } from '../../ui/classNames'
import { getProfileColourClass } from '../../ui/colours'
import { Icon } from '../../ui/Icon'
import { UploadedImage } from './UploadedImage'
import './picture.css'

interface Props {
  path: string | null | undefined
  icon: string
  /** For an icon that says something which no text beside it does. */
  iconLabel?: string
  isGroup?: boolean
  /** On a page of its own it needs a wider rendition. */
  isLarge?: boolean
  className?: string | undefined
  /** Marks that lie on the picture. */
  children?: ReactNode
}

export function Picture({ path, icon, iconLabel = '', isGroup, isLarge, className, children }: Props) {
  return (
    <span className={classNames('picture', isGroup && 'picture-group', className)}>
      <UploadedImage path={path} width={isLarge ? 320 : 128} alt="" fallback={<Icon name={icon} label={iconLabel} />} />
      {children}
    </span>
  )
}

export function ProfilePicture({ userId, ...rest }: { userId: Uuid } & Pick<Props, 'className' | 'children'>) {
  const user = useSubscription('org-user', userId)
  if (user && isDisabled(user)) return <Picture {...rest} path={null} icon="person_off" iconLabel="user deactivated" />
  const path = user?.profile_pic_url || user?.managed_pic_url
  return (
    <Picture
      {...rest}
      path={path}
      icon="person"
      className={classNames(getProfileColourClass(userId), rest.className)}
    />
  )
}
