/*
 * Contract tests for the messages between pages and the desktop process: calls, events,
 * synchronous reads and ports, along with lost connections, closed windows and outside pages.
 * Scripts passed to run work in the page through the global ipc, while ipcMain answers in the
 * test's own process. Handlers stay registered from test to test, so each test that registers one
 * uses a channel name of its own.
 */
import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { eventually } from '@/standins/eventually'
import { chromium } from '../chromium/chromium'
import { newWindow, openWindow, prepareWindows, run, startOutsidePage } from '../testing/pages'

beforeAll(prepareWindows)
afterAll(() => chromium.close())

/** What a handler was called with, and by whom. */
function record(channel: string) {
  const calls: { event: IpcMainInvokeEvent; args: unknown[] }[] = []
  // Answering with the first argument turns the channel into an echo, so one call shows the way
  // there and the way back.
  ipcMain.handle(channel, (event, ...args) => {
    calls.push({ event, args })
    return args[0]
  })
  return calls
}

test('values cross as structured clones in both directions', async () => {
  const window = await openWindow()
  const calls = record('echo')
  // The values are looked at inside the page, because the result of run makes a crossing of its
  // own that could hide a difference.
  const answer = await run(
    window,
    `const answer = await ipc.invoke('echo', {
      missing: undefined,
      nothing: null,
      bytes: new Uint8Array([2, 3]),
      map: new Map([[1, { at: new Date(5) }]]),
      list: [undefined, null],
    })
    await ipc.invoke('echo')
    return [
      Object.keys(answer).join(),
      answer.nothing === null && answer.missing === undefined,
      answer.bytes instanceof Uint8Array && answer.bytes.buffer.byteLength,
      answer.map.get(1).at.getTime(),
    ]`,
  )
  // A byteLength of 2 shows that the array owns a buffer of just its size and is no view into a
  // larger message.
  expect(answer).toEqual(['missing,nothing,bytes,map,list', true, 2, 5])
  // Strict equality also tells a key that holds undefined from a key that is absent.
  expect(calls[0]?.args).toStrictEqual([
    {
      missing: undefined,
      nothing: null,
      bytes: new Uint8Array([2, 3]),
      map: new Map([[1, { at: new Date(5) }]]),
      list: [undefined, null],
    },
  ])
  expect(calls[1]?.args).toEqual([])
})

test.each([
  ['a reactive proxy', 'new Proxy({}, {})'],
  ['a function', '{ run() {} }'],
  ['a file', `[new File([], 'a')]`],
])('%s is refused and not bent to fit', async (_name, value) => {
  const window = await openWindow()
  // In the page invoke rejects while send throws at once, so both ways of failing are collected,
  // in that order.
  const answer = await run(
    window,
    `const errors = []
    await ipc.invoke('anything', ${value}).catch((error) => errors.push(error.message))
    try { ipc.send('anything', ${value}) } catch (error) { errors.push(error.message) }
    return errors`,
  )
  expect(answer).toEqual(['An object could not be cloned.', 'An object could not be cloned.'])
  // The same rule in the other direction: here the desktop process is the sender and gets the
  // exception itself.
  for (const uncloneable of [() => 1, new SharedArrayBuffer(1)]) {
    expect(() => window.webContents.send('anything', uncloneable)).toThrow('could not be cloned')
  }
})

test('a refused call rejects with the text in its wrapper, and with nothing else', async () => {
  const window = await openWindow()
  ipcMain.handle('refuse', () => {
    // The extra code property is there to be lost: only the text crosses, inside the wrapper, and
    // the page finds no code on its error.
    throw Object.assign(new Error('not today'), { code: 7 })
  })
  const answer = await run(
    window,
    `return Promise.all(['refuse', 'unknown'].map((channel) =>
      ipc.invoke(channel).catch((error) => [error.message, error.code ?? 'no code'])))`,
  )
  expect(answer).toEqual([
    [`Error invoking remote method 'refuse': Error: not today`, 'no code'],
    [
      `Error invoking remote method 'unknown': Error: No handler registered for 'unknown'`,
      'no code',
    ],
  ])
})

test('an event that a handler sends reaches the page before its answer', async () => {
  const window = await openWindow()
  ipcMain.handle('change', async ({ sender }) => {
    sender.send('changed', 'first')
    // Nobody in the page listens on this channel, so the event must vanish without disturbing the
    // order of the other two.
    sender.send('not subscribed', 'never')
    return 'second'
  })
  // The listener is in place before the call. Were the answer to overtake the event, the order
  // would be second, first.
  const answer = await run(
    window,
    `const order = []
    ipc.on('changed', (event, text) => order.push(text))
    order.push(await ipc.invoke('change'))
    return order`,
  )
  expect(answer).toEqual(['first', 'second'])
})

test('a synchronous read is answered with what holds at that moment', async () => {
  const window = await openWindow()
  let token: string | null = null
  ipcMain.on('token', (event) => {
    // The variable is read when the question comes, not when the listener is registered, so the
    // second read sees the new token. Its characters also show that text beyond Latin letters
    // survives.
    event.returnValue = { token }
  })
  expect(await run(window, `return ipc.sendSync('token').token`)).toBe(null)
  token = '漢字'
  expect(await run(window, `return ipc.sendSync('token').token`)).toBe('漢字')
})

test('video frames reach a page whole and in order', async () => {
  const window = await openWindow()
  const frames = 20
  const bytes = 1920 * 1080 * 1.5
  // Resolves only when the page's closing of its port has come through to this end.
  const closed = new Promise<void>((resolve) => {
    ipcMain.on('watch', ({ ports: [port] }: IpcMainEvent) => {
      port?.on('message', ({ data }) => {
        for (let number = 0; number < frames; number++) {
          // All 20 frames are posted in one go, without waiting for the page. The shades run from
          // 50 to 69, so each frame differs from the one before in every byte and a mixed-up one
          // is noticed.
          port.postMessage({ number, frame: new Uint8Array(bytes).fill(data.shade + number) })
        }
      })
      port?.on('close', resolve)
      port?.start()
    })
  })
  // A damaged frame puts false in the list instead of its number, so the final comparison checks
  // content, order and count together. The last byte is looked at because a frame that is cut
  // short or only partly filled would miss it.
  const answer = await run(
    window,
    `const { port1, port2 } = new MessageChannel()
    ipc.postMessage('watch', {}, [port2])
    port1.postMessage({ shade: 50 })
    const seen = []
    await new Promise((resolve) => {
      port1.onmessage = ({ data: { number, frame } }) => {
        const isWhole = frame.length === ${bytes} && frame.at(-1) === 50 + number
        if (seen.push(isWhole && number) === ${frames}) resolve()
      }
    })
    port1.close()
    return seen`,
  )
  await closed
  expect(answer).toEqual(Array.from({ length: frames }, (_, number) => number))
})

test('a port that is refused at once tells its page why, and closes there too', async () => {
  const window = await openWindow()
  // The message is posted right before the port closes and must still arrive. The page reads its
  // list only after the close event, so a message lost to the closing would leave the list empty.
  ipcMain.on('refuse port', ({ ports: [port] }: IpcMainEvent) => {
    port?.postMessage('not today')
    port?.close()
  })
  const answer = await run(
    window,
    `const { port1, port2 } = new MessageChannel()
    const heard = []
    const closed = new Promise((resolve) => port1.addEventListener('close', resolve))
    port1.onmessage = ({ data }) => heard.push(data)
    ipc.postMessage('refuse port', {}, [port2])
    await closed
    return heard`,
  )
  expect(answer).toEqual(['not today'])
})

test('a page is back on the road after the network process of Chromium has died', async () => {
  const window = await openWindow()
  const calls = record('back')
  // This promise never settles, so the call is certain to be still open when the connection
  // breaks.
  ipcMain.handle('never', () => new Promise(() => undefined))
  const lost = run(window, `return ipc.invoke('never').catch(({ message }) => message)`)
  // Waiting for this answer shows that the connection works before it is broken. The listener for
  // news is set now, and must outlive the break.
  await run(window, `ipc.on('news', (event, text) => { news = text }); await ipc.invoke('back')`)

  const { processInfo } = await chromium.send<{ processInfo: { type: string; id: number }[] }>(
    'SystemInfo.getProcessInfo',
  )
  for (const { type, id } of processInfo) if (type.includes('NetworkService')) process.kill(id)
  expect(await lost).toBe(`Error invoking remote method 'never': reply was never sent`)
  await run(window, `await ipc.invoke('back')`)
  // One call from before the break and one from after it: nothing was delivered twice.
  expect(calls).toHaveLength(2)
  // The desktop process hears of it at about the same moment.
  await eventually(async () => {
    // Sent anew on every try, since one that goes out too early may be lost. Until one arrives,
    // news is an undeclared name in the page and reading it throws.
    window.webContents.send('news', 'still here')
    expect(await run(window, 'return news')).toBe('still here')
  })
})

test('a window that its own request closes leaves no error behind', async () => {
  const window = await openWindow()
  const closing = new Promise<void>((resolve) => {
    ipcMain.handle('close me', async () => {
      window.destroy()
      resolve()
    })
  })
  // The page is gone before an answer can reach it, so how this script ends doesn't matter; the
  // catch keeps a rejection from failing the run.
  run(window, `ipc.invoke('close me')`).catch(() => undefined)
  await closing
  expect(window.isDestroyed()).toBe(true)
  expect(() => window.webContents.send('late')).toThrow('Object has been destroyed')
})

test('an outside page is known by its origin and never gets hold of the road', async () => {
  const outside = await startOutsidePage()
  const window = newWindow()
  const calls = record('who')
  await window.loadURL(outside.address)
  // The page replaces send on both prototypes before it calls. If the bridge used the page's own
  // classes, stolen would hold the name of one of them.
  const stolen = await run(
    window,
    `let stolen = 'nothing'
    for (const type of [WebSocket, XMLHttpRequest]) type.prototype.send = () => { stolen = type.name }
    await ipc.invoke('who')
    return [stolen, typeof lumoraLocalSettings]`,
  )
  expect(stolen).toEqual(['nothing', 'undefined'])
  // The call did get through, so the result above doesn't come from a bridge that stayed silent.
  expect(calls[0]?.event.senderFrame?.origin).toBe(outside.address)
  outside.stop()
})

test('an outside page that speaks as its bridge script does is answered, but told nothing', async () => {
  const outside = await startOutsidePage()
  const window = newWindow()
  ipcMain.handle('tell all', ({ sender }) => sender.send('news', 'secret'))
  await window.loadURL(outside.address)
  // An event sent by a handler comes before its answer, so a push would be heard by the end of a
  // round. The second round leaves time for one that came late.
  const heard = await run(
    window,
    `const heard = []
    ipc.on('news', (event, text) => heard.push(text))
    for (let time = 0; time < 2; time++) await ipc.invoke('tell all')
    return heard`,
  )
  expect(heard).toEqual([])
  outside.stop()
})

test('a page that took the place of a client page is not heard', async () => {
  const outside = await startOutsidePage()
  // Unlike the tests above, the window starts with a client page and is then led away by that
  // page's own script.
  const window = await openWindow()
  const calls = record('taken')
  await run(window, `location.href = '${outside.address}'`)
  await new Promise((resolve) => window.webContents.once('did-finish-load', resolve as () => void))
  // The call isn't awaited, as an answer may never come. The 100 ms give a call that is wrongly
  // let through the time to be recorded.
  await run(window, `ipc.invoke('taken'); await new Promise((resolve) => setTimeout(resolve, 100))`)
  // Makes sure that the outside page really took over; otherwise the empty list would prove
  // nothing.
  expect(window.webContents.getURL()).toContain(outside.address)
  expect(calls).toEqual([])
  outside.stop()
})
