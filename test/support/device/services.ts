// The packaging's native services on the simulated device. "NativeIO" works on the same files as the files facility.
import { simulate } from './simulator'

export const services = simulate('services', ({ settings }) => ({
  call(_ok, _fail, service, operation, [name, text = '']) {
    if (service !== 'NativeIO') throw new Error(`No service ${service}`)
    const url = `file:///app/data/${name}`
    if (operation === 'deleteFile') localStorage.removeItem(url)
    if (operation !== 'saveToFile') return
    if (settings.isDiskFull) throw new Error('No space left')
    localStorage.setItem(url, text)
  },
}))
