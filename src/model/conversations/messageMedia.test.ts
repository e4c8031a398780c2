import { expect, test } from 'vitest'
import { getMessageMediaRefs } from './messageMedia'

const soup = { type: 'image', path: 'a/.jpg' } as const
const soupText = '{:type "image", :path "a/.jpg"}'

test.each([
  ['nothing', { media_ref: null, message_pic_url: '' }, []],
  [
    'references before the older fields',
    { media_ref: [soupText], message_pic_url: 'b.png', message_video_url: 'c.mp4' },
    [soup, { type: 'image', path: 'b.png' }, { type: 'video', path: 'c.mp4' }],
  ],
  ['the same picture in every form', { media_ref: [soupText, soup], message_pic_url: soup.path }, [soup]],
  ['an unreadable reference among good ones', { media_ref: ['{:type', soupText] }, [soup]],
])('the media of a message with %s', (_, message, refs) => {
  expect(getMessageMediaRefs(message)).toEqual(refs)
})
