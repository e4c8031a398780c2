// The app's own plugin on the simulated device. It works on the same files as the files facility.
import { simulate } from './simulator'

export const nativeIo = simulate('nativeIo', ({ settings }) => ({
  log() {},
  saveToFile(fileName, text) {
    if (settings.isDiskFull) throw new Error('No space left')
    localStorage.setItem(`file:///app/data/${fileName}`, text)
  },
  deleteFile: (fileName) => localStorage.removeItem(`file:///app/data/${fileName}`),
}))
