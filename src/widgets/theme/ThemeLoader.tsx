// Puts the selected org's styles into the page. They follow the state, so none is left over from another org.
import { useSubscription } from '../../core/useSubscription'
import { pageColour, printBrandRule } from './brandRule'

export function ThemeLoader() {
  const sheetUrl = useSubscription('themed-styles-url')
  const brand = useSubscription('user-theme')
  return (
    <>
      {sheetUrl && <link key={sheetUrl} id="tolvar-themed-css" rel="stylesheet" href={sheetUrl} />}
      <style id="org-styles">{brand && printBrandRule(brand, sheetUrl ? undefined : pageColour)}</style>
    </>
  )
}
