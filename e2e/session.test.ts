import { expect, test } from 'vitest'
import { until } from './support/client'
import { accountOf, signIn, startSignedIn } from './support/signIn'

const { platform, client, page: first } = await startSignedIn('customer')

test('a session that ended leads to sign-in, and back into a window as large as before', async () => {
  await first.evaluate(() => window.AppBridge?.window.maximize())
  platform.control.revoke({ uid: accountOf(platform, 'customer').uid })
  await first.evaluate(() => location.reload())
  const auth = await client.window('auth')
  await auth.getByText('登录已失效，请重新登录').waitFor()

  const windows = () => client.control.windows()
  await until('the prepared window', async () =>
    (await windows()).some(({ url }) => url.endsWith('#/prepared')),
  )
  const seen = (await windows()).filter(({ visible }) => visible)
  expect(seen.map(({ url }) => url.split('#')[1])).toEqual(['/auth'])
  const pages = auth.context().pages()
  const prepared = pages.find((page) => page.url().endsWith('#/prepared'))
  await prepared?.getByRole('heading', { name: '全部电竞俱乐部' }).waitFor()

  await signIn(client, platform, 'customer')
  await until('a large window', async () => (await client.look('main'))?.maximized)
  // The page was drawn before, but asked for nothing until it knew for whom.
  const asked = platform.control.received({ path: '/home/banner' })
  expect(asked.filter(({ headers }) => !headers['x-token'])).toEqual([])
})

test('whoever leaves a floated room gets to its club', async () => {
  const page = await client.window('main')
  await page.evaluate(enterVoiceRoom)
  const floating = await client.window('floating')
  await floating.evaluate(() => void window.AppBridge?.floating.closeAndLeaveRoom())
  await until('the club', async () => page.url().endsWith('#/clubs/1'))
  await until('the floating window to close', async () => !(await client.hasWindow('floating')))
})

/** Runs in the page: the user is in a club's voice room, floated, and goes to another screen. */
async function enterVoiceRoom() {
  const root = document.querySelector('#app') as unknown as {
    __vue_app__: { config: { globalProperties: { $pinia: { state: { value: State } } } } }
  }
  const { voiceSession } = root.__vue_app__.config.globalProperties.$pinia.state.value
  voiceSession.current = { kind: 'voice', target: { id: '1', roomId: 1, clubId: 1 }, roomInfo: {} }
  location.assign('#/wallet')
  await window.AppBridge?.window.openFloating({ kind: 'voice', title: '夜话', roomId: 1 })
}
type State = Record<'voiceSession', { current: object }>
