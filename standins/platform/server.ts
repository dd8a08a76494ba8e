/*
 * Starts one HTTP server and shares out its requests by the first segment of the path.
 * `startPlatform` listens first, seeds the world with the resulting address, attaches the two hubs
 * and the control, and only then handles requests. For each request `answer` picks a handler from
 * `places` and passes it an `Exchange` with the rest of the path. The handlers that need state get
 * the same `world` that the hubs, the control and the returned `Platform` hold, so a change made
 * through one is seen by the others.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { answerApi } from './api/answer'
import { type Control, createControl } from './control'
import { answerEffect } from './effects/answer'
import { type Exchange, readBody, send, sendJson } from './http'
import { attachMessaging } from './messaging/hub'
import { answerCaptcha } from './outside/captcha'
import { answerFile } from './outside/files'
import { answerOfficialEmoji } from './outside/officialEmoji'
import { answerHelp, answerPage } from './outside/pages'
import { answerStorage } from './outside/storage'
import { answerUpdates } from './outside/updates'
import { answerPicture } from './pictures/answer'
import { attachRealtime } from './realtime/hub'
import { seedWorld } from './seed'
import type { World } from './world'

export interface Platform {
  url: string
  port: number
  world: World
  control: Control
  close: () => Promise<void>
}

interface PlatformOptions {
  /** 0 takes any free port. */
  port?: number
  /** Opens "/control/" to callers that send it as `x-control-secret`. */
  controlSecret?: string
}

/** Plays every outside service on one loopback port. */
export async function startPlatform(options: PlatformOptions = {}): Promise<Platform> {
  const server = createServer()
  await new Promise<void>((resolve, reject) => {
    // Turns a failed start, such as a port in use, into a rejected promise; an `error` event
    // without a listener would be thrown.
    server.once('error', reject)
    server.listen(options.port ?? 0, '127.0.0.1', resolve)
  })
  // With port 0 the real number is known only once the server listens, and the seeded records need
  // it in their addresses. Nothing awaits between here and the `request` listener, so no request
  // can come before its handler.
  const { port } = server.address() as AddressInfo
  const url = `http://127.0.0.1:${port}`

  const world = seedWorld(url)
  const closeLines = [attachMessaging(server, world), attachRealtime(server, world)]
  const control = createControl(world)

  const places: Record<string, (exchange: Exchange) => unknown> = {
    // The help page lies below "/api/" but is a page, so it is taken out before the API sees it.
    api: (exchange) =>
      exchange.rest === 'help/index.html' ? answerHelp(exchange) : answerApi(exchange, world),
    'help-two': answerHelp,
    pages: (exchange) => answerPage(exchange, world),
    storage: (exchange) => answerStorage(exchange, world),
    updates: (exchange) => answerUpdates(exchange, world),
    files: answerFile,
    images: answerPicture,
    effects: answerEffect,
    emoji: answerOfficialEmoji,
    captcha: (exchange) => answerCaptcha(exchange, world),
    control: (exchange) => answerControl(exchange, control, options.controlSecret),
  }

  server.on('request', async (request, response) => {
    try {
      await answer(request, response, url, places)
    } catch (failure) {
      console.error(`${request.method} ${request.url}`, failure)
      // Once the headers are out the status can't change any more, so a late failure is only
      // logged.
      if (!response.headersSent) send(response, 500, 'text/plain', String(failure))
    }
  })

  return {
    url,
    port,
    world,
    control,
    close: () =>
      new Promise((resolve) => {
        for (const close of closeLines) close()
        // The callback waits until open connections have ended. Dropping them right after keeps an
        // idle kept-alive client from holding up `close`.
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  origin: string,
  places: Record<string, (exchange: Exchange) => unknown>,
) {
  // Pages that were loaded from disk have the origin "null"; no answer depends on cookies.
  response.setHeader('access-control-allow-origin', '*')
  const url = new URL(request.url ?? '/', origin)
  // "/api/user/balance" gives the place "api" and the rest "user/balance"; the query stays in
  // `url`.
  const [place = '', ...rest] = decodeURIComponent(url.pathname).slice(1).split('/')
  const handler = places[place]
  if (handler) await handler({ request, response, url, rest: rest.join('/') })
  else send(response, 404, 'text/plain; charset=utf-8', '没有这个页面')
}

async function answerControl(
  { request, response, rest }: Exchange,
  control: Control,
  secret: string | undefined,
) {
  // Only the control's own members count, so an inherited name such as `toString` is no operation.
  const operation = Object.hasOwn(control, rest) && control[rest as keyof Control]
  // A missing secret, a wrong one and an unknown operation get the same 404. If the platform was
  // started without a secret, every call ends here.
  if (!secret || request.headers['x-control-secret'] !== secret || !operation) {
    send(response, 404, 'text/plain', 'Not found')
    return
  }
  const body = (await readBody(request)).toString()
  // An empty body counts as `{}`, so operations can take their argument apart, and one that
  // returns nothing is answered with null.
  sendJson(response, (operation as (input: unknown) => unknown)(JSON.parse(body || '{}')) ?? null)
}
