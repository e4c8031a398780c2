import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.js'
import type { Options } from './test/support/journey'

const executablePath = findChromium()

export default defineConfig<Options>({
  testDir: 'test/journeys',
  fullyParallel: true,
  forbidOnly: true,
  reporter: 'list',
  // Only what hangs should run out of time, also on a slow machine.
  timeout: 180_000,
  expect: { timeout: 20_000, toPass: { timeout: 60_000 } },
  use: { viewport: { width: 390, height: 844 }, launchOptions: executablePath ? { executablePath } : {} },
  projects: [{ name: 'plain' }, { name: 'awkward', grep: /@awkward/, use: { isAwkward: true } }],
})
