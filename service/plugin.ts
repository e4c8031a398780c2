// Puts the stand-in on Vite's development and preview servers, beside the page.
import { readFile } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import type { Mail } from './data'
import { hostPagePath } from './hostPage'
import { readTarget, respond } from './http'
import { answerWithAsset, answerWithPage, builtPageIn, isHashedPath, isPagePath, type PageReader } from './page'
import { defaultPassword, signIns } from './seed/ids'
import type { StandInSettings } from './service'
import { createStandIn } from './standIn'

export function standInPlugin({
  password = process.env.STAND_IN_PASSWORD || defaultPassword,
  isBig = process.env.STAND_IN_BIG === 'true',
  isAwkward = process.env.STAND_IN_AWKWARD === 'true',
}: StandInSettings = {}): Plugin {
  function attach({ middlewares, httpServer, config }: ViteDevServer | PreviewServer, readPage: PageReader): void {
    // Vitest runs Vite without a server.
    if (!httpServer) return
    const getPort = () => (httpServer.address() as AddressInfo).port
    const onMail = (mail: Mail) => config.logger.info(describeMail(mail, getPort()))
    const standIn = createStandIn({ password, isBig, isAwkward, onMail })
    middlewares.use(standIn.handleRequest)
    middlewares.use((request, response, next) => {
      if (isPagePath(readTarget(request).path)) respond(response, () => answerWithPage(request, readPage))
      else next()
    })
    // Upgrades that the stand-in leaves alone are for Vite's own websocket.
    httpServer.on('upgrade', standIn.handleUpgrade)
    httpServer.once('listening', () => {
      config.logger.info(getGreeting(getPort(), password))
    })
  }

  return {
    name: 'stand-in-service',
    configureServer(server) {
      const file = resolve(server.config.root, 'index.html')
      attach(server, async () => server.transformIndexHtml('/index.html', await readFile(file, 'utf8')))
    },
    configurePreviewServer(server) {
      const folder = resolve(server.config.root, server.config.build.outDir)
      attach(server, builtPageIn(folder))
      server.middlewares.use((request, response, next) => {
        if (isHashedPath(readTarget(request).path)) respond(response, () => answerWithAsset(request, folder))
        else next()
      })
    },
  }
}

function describeMail({ to, text, link }: Mail, port: number): string {
  return `  To ${to}: ${text}${link ? ` http://localhost:${port}${link}` : ''}`
}

function getGreeting(port: number, password: string): string {
  return `
  Tolvar and its stand-in service are at http://localhost:${port}
  Sign in as ${signIns.ann}, ${signIns.ben} or ${signIns.cara} (or ${signIns.dan}, who is new here,
  or ${signIns.samira}, who is asked for a rating), all with the password "${password}".
  A page of another site shows it in a frame at http://127.0.0.1:${port}${hostPagePath}`
}
