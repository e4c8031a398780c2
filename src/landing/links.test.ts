import { expect, test } from 'vitest'
import { findLinks, type LandingPage } from './links'

const find = (page: LandingPage, address: string) => findLinks(page, new URL(address), (name) => `<${name}>`)

test.each<[LandingPage, string, string, string]>([
  ['login', 'https://app.example.org/?t=a', '<app-scheme>:///a', '<web-app-url>?api-key=a'],
  ['login', 'https://staging.example.org/?t=a', '<app-scheme>:///a', '<staging-web-app-url>?api-key=a'],
  ['login', 'http://192.168.1.7:8080/?t=a', '<dev-app-scheme>:///a', 'http://192.168.1.7:8080?api-key=a'],
  ['older-login', 'https://staging.example.org/?t=a', '<app-scheme>:///a', '<web-app-url>?api-key=a'],
  ['older-login', 'http://localhost/?t=a', '<dev-app-scheme>:///a', '<dev-web-app-url>?api-key=a'],
  ['redirect', 'https://app.example.org/?t=a', '<app-scheme>:///', '<web-app-url>'],
])('the %s page at %s', (page, address, app, browser) => {
  expect(find(page, address)).toEqual({ app, browser })
})

test.each([
  ['token=a', 'a'],
  ['t=a&token=b', 'a'],
  ['t=a&t=b=c', 'b'],
  ['t=a%3Db', 'a%3Db'],
  ['t=../a?b+%', '..%2Fa%3Fb%2B%25'],
  ['t=', undefined],
  ['', undefined],
])('the token of ?%s is %s', (query, token) => {
  expect(find('login', `https://app.example.org/?${query}`)?.app).toBe(token && `<app-scheme>:///${token}`)
})
