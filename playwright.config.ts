import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.js'

const executablePath = findChromium()

export default defineConfig({
  testDir: 'test/journeys',
  fullyParallel: true,
  forbidOnly: true,
  reporter: 'list',
  timeout: 60_000,
  // A reconnection counts down for three seconds before each attempt.
  expect: { timeout: 10_000 },
  use: { viewport: { width: 390, height: 844 }, launchOptions: executablePath ? { executablePath } : {} },
})
