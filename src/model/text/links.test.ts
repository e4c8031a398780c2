// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { findHref, isSafeHref, locateSitePath } from './links'

test.each([
  ['example.org', 'http://example.org'],
  ['example.org.', 'http://example.org'],
  ['example.org:8080/a?b=c#d', 'http://example.org:8080/a?b=c#d'],
  ['HTTPS://example.org/rota.pdf.', 'HTTPS://example.org/rota.pdf'],
  ['192.168.0.10', 'http://192.168.0.10'],
  ['Ann@example.org', 'mailto:Ann@example.org'],
  ['mailto:ann@example.org', 'mailto:ann@example.org'],
])('the word %s leads to %s', (word, href) => {
  expect(findHref(word)).toBe(href)
})

test.each([
  ['ordinary words', ['hello', 'e.g.', '(example.org)', 'example.org/so..what', 'example.org/main.c']],
  ['times, prices and dates', ['10.30', '12.50.', '24.12.2024']],
  ['other schemes', ['file://host.example/secret', 'data:text.html', 'vbscript:run.it']],
])('%s lead nowhere', (_, words) => {
  expect(words.filter(findHref)).toEqual([])
})

const token = '11111111-2222-3333-4444-555555555555'

test.each<[string, boolean, string[]]>([
  ['files of this site', true, ['/files/rota.v2.pdf', `/files/${token}`, '/']],
  ['tokens of other sites', true, ['https://docs.example.org/?token=1', `https://docs.example.org/${token}`]],
  ['paths that leave the site', false, ['//evil.example', '/\\evil.example', '/\t/evil.example']],
  ['tokens in a query', false, ['/?api-key=1', '/index.html?a=1&api%5Fkey=1', '/files/../?token=1', 'http:?t=1']],
  ['tokens in a path', false, [`/${token}`, '/a.b.c', `/files/../${token}`]],
  ['tokens for our hosts', false, ['https://localhost/?api-key=1', 'http://APP.example.org./login?t=1']],
])('%s may be opened: %s', (_, isSafe, hrefs) => {
  document.head.innerHTML = '<meta name="app-hosts" content="www.example.org, app.example.org">'
  expect(hrefs.filter((href) => isSafeHref(href) !== isSafe)).toEqual([])
})

test("a phone's page is a file, and finds what the service names by a path on the service", () => {
  document.head.innerHTML = '<meta name="api-url" content="https://api.example.org/v1/">'
  vi.stubGlobal('location', new URL('file:///app/index.html'))
  expect(['/files/a.jpg', '//cdn.example.org/a.jpg', 'a/.jpg', 'data:image/png,'].map(locateSitePath)).toEqual([
    'https://api.example.org/files/a.jpg',
    'https://cdn.example.org/a.jpg',
    'a/.jpg',
    'data:image/png,',
  ])
  vi.unstubAllGlobals()
})
