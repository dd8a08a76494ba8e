/*
 * Reaches Chromium's clipboard by running code in a hidden page that is opened for each call. What
 * is to be written travels inside that code as base64 data addresses, which the page fetches to
 * get blobs again.
 */
import type * as Electron from 'electron'
import { evaluate } from './chromium/evaluate'
import { openPage } from './chromium/targets'
import { clientOrigin } from './road/clientOrigin'

type Content = string | Blob

export class ClipboardItem {
  readonly types: string[]

  constructor(private readonly contents: Record<string, Content | Promise<Content>>) {
    this.types = Object.keys(contents)
  }

  /**
   * Response takes strings and blobs alike; a type that isn't there gives an empty blob.
   */
  getType = async (type: string): Promise<Blob> => new Response(await this.contents[type]).blob()
}

/** Chromium's own, which its pages and other programs read too. */
export const clipboard: Pick<Electron.Clipboard, 'write'> = {
  async write(items) {
    // The items are merged into one: of a type that occurs in two of them, the later content wins.
    const contents = await Promise.all(items.flatMap(dataAddresses))
    await runAtClipboard(`
      const load = async ([type, address]) => [type, await (await fetch(address)).blob()]
      const contents = await Promise.all(${JSON.stringify(contents)}.map(load))
      await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(contents))])`)
  },
}

const dataAddresses = (item: Electron.ClipboardItem) =>
  item.types.map(async (type) => {
    const content = Buffer.from(await ((await item.getType(type)) as Blob).arrayBuffer())
    return [type, `data:${type};base64,${content.toString('base64')}`]
  })

export const clipboardTypes = () =>
  runAtClipboard('return (await navigator.clipboard.read()).flatMap(({ types }) => types)')

/** Takes a page of its own: it needs the focus, which no window should lose for that. */
async function runAtClipboard(code: string): Promise<unknown> {
  const page = await openPage({ url: 'about:blank', neverShown: true })
  try {
    await page.send('Page.navigate', { url: `${clientOrigin}/blank` })
    await page.send('Emulation.setFocusEmulationEnabled', { enabled: true })
    // The wrapper lets the code use await and return; evaluate waits for its promise.
    return await evaluate(page, `(async () => { ${code} })()`)
  } finally {
    // Also runs when the code throws, so that no hidden page is left over.
    await page.send('Page.close')
  }
}
