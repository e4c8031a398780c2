// The frame of the helpdesk's pages below its tab.
import type { ReactNode } from 'react'
import { BackLink, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { SlideNavPage } from '../../widgets/frames/PageFrame'
import { TabBar } from '../../widgets/navigation/TabBar'

export function HelpdeskFrame({ control, children }: { control?: ReactNode; children: ReactNode }) {
  const back = <BackLink event={['helpdesk/pop-view']} />
  return (
    <SlideNavPage header={<TitleNavHeader title="Helpdesk" back={back} control={control} />} footer={<TabBar />}>
      {children}
    </SlideNavPage>
  )
}
