// What both settings pages stand in.
import type { ReactNode } from 'react'
import { PageHeading } from '../../ui/SettingsRow'
import { TopNavPage } from '../../widgets/frames/PageFrame'

export function SettingsFrame({ title, children }: { title: string; children: ReactNode }) {
  return (
    <TopNavPage title={null}>
      <section id="manage-notifications-view">
        <PageHeading>{title}</PageHeading>
        {children}
      </section>
    </TopNavPage>
  )
}
