import { expect, test } from 'vitest'
import { findHref } from './links'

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
