// The size of the state and the timings of its restore, for support.
import { useState } from 'react'
import { dispatch } from '../../core/events'
import { useSubscription } from '../../core/useSubscription'
import type { OrgSize } from '../../state/diagnostics'
import { Button } from '../../ui/Button'
import { SettingsGroup, SettingsRow } from '../../ui/SettingsRow'
import { NavControl, TitleNavHeader } from '../../widgets/frames/NavHeader'
import { ModalPage } from '../../widgets/frames/PageFrame'
import './diagnostics.css'
import { formatKilobytes, formatSeconds } from './sizes'

export function DiagnosticsPage() {
  const close = <NavControl icon="close" label="close" onTap={() => dispatch('diagnostics.app-db/close')} />
  return (
    <ModalPage header={<TitleNavHeader title="App DB Diagnostics" back={null} control={close} />}>
      <section className="diagnostics">
        <p>
          This screen is for debugging purposes. You will only need to access it if requested to do so by Tolvar
          support.
        </p>
        <Timings />
        <Sizes />
        <DrillDown />
      </section>
    </ModalPage>
  )
}

function Timings() {
  const timings = useSubscription('diagnostics.app-db/timings')
  if (!timings) return <p>No app db timings available.</p>
  return (
    <SettingsGroup title="App DB timings">
      <SettingsRow label={`Parse time (string->edn): ${formatSeconds(timings.parseTime)}`} />
      <SettingsRow label={`Validation time: ${formatSeconds(timings.validationTime)}`} />
    </SettingsGroup>
  )
}

function Sizes() {
  const sizes = useSubscription('diagnostics.app-db/app-db')
  return (
    <SettingsGroup>
      <p>
        <Button onTap={() => dispatch('diagnostics.app-db/calculate!')}>calculate app-db size</Button>
      </p>
      {sizes && <SettingsRow label={`App db without :org-states: ${formatKilobytes(sizes.bytesWithoutOrgs)}`} />}
      {sizes?.orgStates.map((org) => (
        <OrgSummary key={org.id} org={org} />
      ))}
    </SettingsGroup>
  )
}

function useToggle(label: string) {
  const [isOpen, setOpen] = useState(false)
  const button = (
    <Button aria-expanded={isOpen} onTap={() => setOpen(!isOpen)}>
      {isOpen ? 'hide' : label}
    </Button>
  )
  return [isOpen, button] as const
}

function OrgSummary({ org }: { org: OrgSize }) {
  const [isOpen, toggle] = useToggle('details')
  return (
    <>
      <SettingsRow label={`${org.name} in total ${formatKilobytes(org.bytes)}`}>{toggle}</SettingsRow>
      {isOpen &&
        org.items.map(({ path, elementCount, bytes }) => {
          const count = elementCount === undefined ? '' : `element count: ${elementCount}, `
          return <SettingsRow key={path} label={`path: ${path}`} hint={`${count}bytes: ${formatKilobytes(bytes)}`} />
        })}
    </>
  )
}

function DrillDown() {
  const [isOpen, toggle] = useToggle('drill down')
  const sizeMap = useSubscription('diagnostics.app-db/size-map')
  return (
    <SettingsGroup title="app-db drill down">
      <p>
        {toggle} {isOpen && <Button onTap={() => dispatch('diagnostics.app-db/size-map!')}>run!</Button>}
      </p>
      {isOpen && sizeMap && (
        <>
          <SettingsRow label="path" hint={sizeMap.path.join(' ')}>
            <Button disabled={sizeMap.path.length === 0} onTap={() => dispatch('diagnostisc.app-db/pop-from-path')}>
              back
            </Button>
          </SettingsRow>
          {sizeMap.result.map(([key, bytes]) => (
            <SettingsRow
              key={key}
              label={key}
              hint={formatKilobytes(bytes)}
              onTap={() => dispatch('diagnostisc.app-db/append-to-path', key)}
            />
          ))}
          {sizeMap.result.length === 0 && <p>This value has no entries.</p>}
        </>
      )}
    </SettingsGroup>
  )
}
