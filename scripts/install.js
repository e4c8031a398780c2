// Makes a fresh clone ready to run: packages, and with --with-chromium a browser for the journeys.
import { execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { findChromium } from './chromium.js'

const run = (command) => execSync(command, { stdio: 'inherit' })

function installPackages() {
  const stamp = 'node_modules/.installed-lock'
  const lock = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
  run('npm ci --include=dev')
  writeFileSync(stamp, lock)
}

function installChromium() {
  if (findChromium()) return
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    run('apt-get update && DEBIAN_FRONTEND=noninteractive apt-get install -y chromium')
  }
  if (findChromium()) return
  console.error('The journeys need Chromium: install it, and put it on PATH or its path into CHROMIUM.')
  process.exit(1)
}

installPackages()
if (process.argv.includes('--with-chromium')) installChromium()
