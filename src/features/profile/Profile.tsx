// A person's profile: picture and name, the ways to reach them, and the details.
import { useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import { findDisplayName, findUsernameBeside } from '../../model/people/names'
import { getBroadcastOnlyNotice, isBroadcastOnly } from '../../model/people/reach'
import { canSeeContactDetails } from '../../model/people/rights'
import type { Uuid } from '../../model/schema'
import { Button } from '../../ui/Button'
import { classNames } from '../../ui/classNames'
import { getProfileColourClass } from '../../ui/colours'
import { ExternalLink } from '../../ui/ExternalLink'
import { Icon } from '../../ui/Icon'
import { Link } from '../../ui/Link'
import { Name } from '../../ui/Name'
import { Markup } from '../../widgets/markup/Markup'
import { PlainText } from '../../widgets/markup/PlainText'
import { DownloadCancelControl } from '../../widgets/media/DownloadCancelControl'
import { Picture } from '../../widgets/media/Picture'
import type { PersonActionId } from '../../widgets/people/actions.subscriptions'
import { LastSeen } from '../../widgets/people/LastSeen'
import { ActionButton, type ActionLook, ProfileTop } from '../../widgets/people/ProfileParts'
import type { Person } from '../../widgets/people/people.subscriptions'
import './profile.css'

type Props = { person: Person }

export function Profile({ person }: Props) {
  const { user_id: userId, profile_pic_url: own, managed_pic_url: assigned } = person
  const username = findUsernameBeside(person)
  const [choseAssigned, setChoseAssigned] = useState(false)
  // The picture that the org assigned cannot be edited here.
  const showsAssigned = !!assigned && (choseAssigned || !own)
  return (
    <section className={classNames('profile', getProfileColourClass(userId))}>
      <ProfileTop picture={<LargePicture path={showsAssigned ? assigned : own} />}>
        {!showsAssigned && <PersonAction id="edit" userId={userId} look="text" />}
        {(['flag', 'redact', 'devices', 'invite'] as const).map((id) => (
          <PersonAction key={id} id={id} userId={userId} look="text" />
        ))}
      </ProfileTop>
      <h1 className="profile-name" tabIndex={-1} translate="no">
        {findDisplayName(person)}
      </h1>
      {username && (
        <p className="profile-username" translate="no">
          {username}
        </p>
      )}
      <LastSeen userId={userId} />
      <ContactPanel person={person} />
      {own && assigned && (
        <div className="profile-photos">
          <h2>
            <Name>{findDisplayName(person)}</Name>'s photos
          </h2>
          <button
            type="button"
            aria-label="Own photo"
            aria-pressed={!showsAssigned}
            onClick={() => setChoseAssigned(false)}
          >
            <Picture path={own} icon="person" />
          </button>
          <button
            type="button"
            aria-label="Assigned photo"
            aria-pressed={showsAssigned}
            onClick={() => setChoseAssigned(true)}
          >
            <Picture path={assigned} icon="person">
              <Icon name="lock" className="mark" />
            </Picture>
          </button>
        </div>
      )}
      {isBroadcastOnly(person) && (
        <p className="alert alert-info">
          <Markup text={getBroadcastOnlyNotice(person)} />
        </p>
      )}
      <Details userId={userId} />
    </section>
  )
}

function PersonAction({ id, userId, look }: { id: PersonActionId; userId: Uuid; look: ActionLook }) {
  return <ActionButton action={useSubscription('people/person-action', id, userId)} look={look} />
}

function LargePicture({ path }: { path: string | null | undefined }) {
  const picture = <Picture path={path} icon="person" isLarge />
  if (!path) return picture
  return (
    <div className="profile-picture">
      <Link rel="external" aria-label="Show the picture" onTap={() => dispatch('uploaded-pic-tapped', { path })}>
        {picture}
      </Link>
      <DownloadCancelControl path={path} />
    </div>
  )
}

function ContactPanel({ person: { user_id: userId, phone_no: phone, org_email: email, active } }: Props) {
  const viewer = useSubscription('auth-org-user')
  const isOwn = viewer?.user_id === userId
  return (
    <div className="contact-panel">
      <PersonAction id={isOwn ? 'posts' : 'chat'} userId={userId} look="filled" />
      {viewer && !isOwn && canSeeContactDetails(viewer) && (
        <>
          <ContactLink icon="phone_iphone" label="Make call" scheme="tel" address={phone?.replace(/\s/g, '')} />
          <ContactLink icon="email" label="Send email" scheme="mailto" address={active ? email : null} />
        </>
      )}
    </div>
  )
}

function ContactLink(props: { icon: string; label: string; scheme: string; address: string | null | undefined }) {
  const { icon, label, scheme, address } = props
  if (!address) {
    return (
      <Button icon={icon} disabled>
        {label}
      </Button>
    )
  }
  // The address comes from a profile, and a "?" in it would add recipients or text to the e-mail.
  const href = `${scheme}:${address.replace(/[?&#%]/g, encodeURIComponent)}`
  return (
    <ExternalLink className="button" href={href}>
      <Icon name={icon} />
      {label}
    </ExternalLink>
  )
}

function Details({ userId }: { userId: Uuid }) {
  return (
    <dl className="details">
      {useSubscription('profile/details', userId).map(({ title, values }) => (
        <div key={title}>
          <dt>{title}</dt>
          {values.map((value) => (
            <dd key={value}>
              <PlainText text={value} />
            </dd>
          ))}
        </div>
      ))}
    </dl>
  )
}
