// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { simulateDevice } from '../../test/support/device/inStory'
import {
  getAreaUrl,
  getFileSize,
  getTempFileUrl,
  readDataFile,
  readDataUrl,
  removeDataFile,
  removeTempFiles,
  writeDataFile,
} from './files'

test('a path stays inside its area, and the cache stands in for a missing temporary directory', () => {
  expect(() => getAreaUrl('data', 'a')).toThrow()
  simulateDevice({ hasNoTempDirectory: true })
  expect(getAreaUrl('data', '/css//../a b.css')).toBe('file:///app/data/css/a%20b.css')
  expect(getAreaUrl('temp', 'a')).toBe('file:///app/cache/a')
})

test('a picked file is found by its bare path, and a failure names the error', async () => {
  simulateDevice({ files: { 'file:///library/a.png': 'data:image/png;base64,AAAA' } })
  expect(await readDataUrl('/library/a.png')).toBe('data:image/png;base64,AAAA')
  await expect(getFileSize('/library/b.png')).rejects.toMatchObject({ data: { error: 'NOT_FOUND_ERR' } })
})

test('a failed write leaves the older file whole', async () => {
  const { settings } = simulateDevice()
  await writeDataFile('a.edn', 'older')
  settings.isDiskFull = true
  await writeDataFile('a.edn', 'newer')
  expect(await readDataFile('a.edn')).toBe('older')
})

test('a removal waits for the write before it', async () => {
  simulateDevice()
  await Promise.all([writeDataFile('a.edn', 'secret'), removeDataFile('a.edn')])
  expect(await readDataFile('a.edn')).toBe('')
})

test('a file whose removal was refused is never read again, but the next one of its name is', async () => {
  const { settings } = simulateDevice()
  await Promise.all([writeDataFile('a.edn', 'secret'), writeDataFile('b.edn', 'secret')])
  settings.refusing = ['files']
  for (const name of ['a.edn', 'b.edn']) await expect(removeDataFile(name)).rejects.toBeDefined()

  simulateDevice()
  expect(await readDataFile('a.edn')).toBe('')
  expect(localStorage.getItem(getAreaUrl('data', 'a.edn'))).toBeNull()
  await writeDataFile('b.edn', 'newer')
  expect(await readDataFile('b.edn')).toBe('newer')
})

test('a write that began before a removal leaves the file due for removal', async () => {
  const { settings } = simulateDevice({ refusing: ['files'] })
  await expect(removeDataFile('a.edn')).rejects.toBeDefined()
  settings.refusing = []
  const [writing, removal] = [writeDataFile('a.edn', 'secret'), removeDataFile('a.edn')]
  await writing
  settings.refusing = ['files']
  await expect(removal).rejects.toBeDefined()

  settings.refusing = []
  expect(await readDataFile('a.edn')).toBe('')
})

test('temporary files go when their user does, also after a restart and a refused removal', async () => {
  const { settings } = simulateDevice()
  const url = getTempFileUrl('a')
  localStorage.setItem(url, 'a picture')
  settings.refusing = ['files']
  await expect(removeTempFiles()).rejects.toBeDefined()
  expect(localStorage.getItem(url)).toBe('a picture')

  settings.refusing = []
  await removeTempFiles()
  expect(Object.keys(localStorage)).toEqual([])
})
