import { expect, test } from 'vitest'
import { countries } from './countries'
import { countryCodes } from './countryCodes'

test('each of the 249 countries has its own ISO code, and keeps the row by which the picker knows it', () => {
  const codes = countries.map(([, isoCode]) => isoCode)
  expect(codes).toEqual(countryCodes)
  expect(new Set(codes).size).toBe(249)
  expect(['AF', 'GB', 'US', 'AX'].map((code) => codes.indexOf(code))).toEqual([0, 232, 233, 248])
})
