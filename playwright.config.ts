import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.js'
import type { Options } from './test/support/journey'

const executablePath = findChromium()

export default defineConfig<Options>({
  testDir: 'test/journeys',
  fullyParallel: true,
  forbidOnly: true,
  reporter: 'list',
  timeout: 60_000,
  // A reconnection counts down for three seconds before each attempt.
  expect: { timeout: 10_000 },
  use: { viewport: { width: 390, height: 844 }, launchOptions: executablePath ? { executablePath } : {} },
  projects: [{ name: 'plain' }, { name: 'awkward', grep: /@awkward/, use: { isAwkward: true } }],
})
