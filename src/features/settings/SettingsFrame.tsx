// What both settings pages stand in.
import type { ReactNode } from 'react'
import { TopNavPage } from '../../widgets/frames/PageFrame'

export function SettingsFrame({ title, children }: { title: string; children: ReactNode }) {
  return (
    <TopNavPage title={null}>
      <section id="manage-notifications-view">
        <h1 className="section-title" tabIndex={-1}>
          {title}
        </h1>
        {children}
      </section>
    </TopNavPage>
  )
}
