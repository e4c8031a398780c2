// @vitest-environment happy-dom
import { act } from 'preact/test-utils'
import { expect, test } from 'vitest'
import { drawView } from '../../../test/support/drawView'
import { anId, chatId, orgId } from '../../../test/support/records'
import { startStory } from '../../../test/support/story'
import { read, showFrame } from '../../core/subscriptions'
import type { AttachmentTarget } from '../../state/uploadTargets'
import { Palette } from './Palette'

test('"Remove attachment" removes the file that it stands on, whether stored, going up or waiting', async () => {
  const draft: AttachmentTarget = ['message-draft', orgId, chatId]
  const story = startStory()
  for (const path of ['/a.png', '/b.png']) story.send('uploads/attach', draft, { type: 'image', path })
  story.send('uploads/files-chosen', draft, [{ fileId: anId(1), name: 'c.png' }])
  story.take('upload-file')
  story.send('multi-image-upload/append-library-images', draft, [{ fileUrl: 'file:///d' }, { fileUrl: 'file:///e' }])
  const page = await drawView(<Palette target={draft} />)

  const getAll = () => Object.values(read('uploads/attachments', draft)).flat()
  const all = getAll()
  for (let removed = 1; removed <= 5; removed++) {
    page.querySelector<HTMLElement>('[aria-label="Remove attachment"]')?.click()
    story.wait(0)
    await act(showFrame)
    expect(getAll()).toEqual(all.slice(removed))
  }
})
