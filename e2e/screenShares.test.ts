import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { picture, until } from './support/client'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [
    { client: sharer, page: sharerPage },
    { client: viewer, page: viewerPage },
    { page: ownerPage },
  ],
} = await startTogether('talent', 'customer', 'club owner')
const everybody = [sharerPage, viewerPage, ownerPage]

const go = (page: Page, path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
async function enter(page: Page, name: string) {
  const channels = page.getByRole('navigation', { name: '频道' })
  await channels.getByRole('button', { name }).dblclick()
}
/** Before that, nothing can be shared. */
async function entered(page: Page, name: string) {
  await page.getByRole('main').getByRole('heading', { name }).waitFor()
  await page.getByRole('button', { name: '下麦' }).waitFor()
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function share(page: Page, { entry = '屏幕分享', recorded = false } = {}) {
  await press(page, entry)
  await press(page, '下一步')
  if (recorded) await page.getByRole('checkbox', { name: '本地录制' }).check()
  await press(page, '开始共享')
}

/** The picture goes on, wherever in the page it plays. */
async function seesPicture(page: Page) {
  const frames = () =>
    page.evaluate(() => {
      const video = [...document.querySelectorAll('video')].find(({ srcObject }) => srcObject)
      return video?.getVideoPlaybackQuality().totalVideoFrames ?? 0
    })
  const before = await frames()
  await until('a moving picture', async () => (await frames()) > before + 2)
}

/** By its colour a source is known: of what the page shows, or of a recording. */
const cornerColour = (page: Page, recording?: string) =>
  page.evaluate(async (recording) => {
    let video = [...document.querySelectorAll('video')].find(({ srcObject }) => srcObject)
    if (recording) {
      video = Object.assign(document.createElement('video'), { src: recording })
      await video.play()
      await new Promise((resolve) => video?.requestVideoFrameCallback(resolve))
    }
    const context = new OffscreenCanvas(1, 1).getContext('2d')
    if (video) context?.drawImage(video, 0, 0, 8, 8, 0, 0, 1, 1)
    return [...(context?.getImageData(0, 0, 1, 1).data ?? [])]
  }, recording)

const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const calls = (path: string) => platform.control.received({ path: `/screen/${path}` }).length
/** The share rooms that aren't over. */
const rooms = () =>
  [...platform.world.screenShares.values()].filter(({ state }) => state !== 'ended')

async function watch(page: Page, name: string) {
  await card(page, name).getByRole('button', { name: '观看屏幕' }).click()
  await seesPicture(page)
}

async function isCapturing(page: Page) {
  const state = await page.evaluate(() => window.AppBridge?.trtc.getScreenShareState())
  return state?.local
}

/** Nothing of a share is left anywhere. */
async function expectOver(page: Page) {
  for (const one of everybody) await one.getByRole('article').waitFor({ state: 'detached' })
  expect(await isCapturing(page)).toBe(false)
  expect(rooms()).toEqual([])
}

test('everybody finds a share, and sees how many watch it', async () => {
  for (const page of everybody) {
    await go(page, '/clubs/1/channel')
    await enter(page, '开黑一号')
    await entered(page, '开黑一号')
  }
  await share(sharerPage)
  await seesPicture(sharerPage)
  await picture(sharerPage, 'share-own')
  await watch(viewerPage, '星野辰')
  await picture(viewerPage, 'share-watched')
  await sharerPage.getByText('2/50').waitFor()
  await card(ownerPage, '星野辰').waitFor()
  await picture(ownerPage, 'share-card')
})

test('a stopped share goes on in the same room', async () => {
  const [room] = rooms()
  await press(sharerPage, '停止共享')
  for (const page of everybody) await card(page, '星野辰').getByText('停止推流').waitFor()
  await share(sharerPage)
  await watch(viewerPage, '星野辰')
  expect(rooms()).toEqual([room])
  expect([calls('share/prepare'), calls('share/resume')]).toEqual([1, 1])
})

test('a full share and a lost right keep people out', async () => {
  const { uid } = accountOf(platform, 'club owner')
  const shown = ownerPage.getByRole('region', { name: '星野辰 的屏幕' })
  const choose = () => card(ownerPage, '星野辰').getByRole('button', { name: '观看屏幕' }).click()
  platform.control.permitSharing({ uid, permitted: false })
  platform.control.changeShareRules({ audience: 1 })
  await choose()
  await ownerPage.getByText('该屏享观看人数已满').first().waitFor()
  platform.control.changeShareRules({ audience: 0 })
  await choose()
  await shown.waitFor()
  platform.control.rejectViewer({ uid })
  await shown.waitFor({ state: 'detached' })
  await press(ownerPage, '屏幕分享')
  await ownerPage.getByText('你已被管理员撤销本频道屏幕共享权限').waitFor()
})

test('a closed share is gone for everybody', async () => {
  const [closed] = rooms()
  await press(sharerPage, '关闭屏享')
  await press(sharerPage, '确定')
  await expectOver(sharerPage)
  await share(sharerPage)
  await card(viewerPage, '星野辰').waitFor()
  expect(rooms()[0]?.room_id).not.toBe(closed?.room_id)
})

test('a watched share follows its viewer to other pages and back', async () => {
  await watch(viewerPage, '星野辰')
  await press(viewerPage, '弹出浮层')
  const popup = await viewer.window('screenSharePopup')
  await seesPicture(popup)
  await picture(popup, 'share-popup')
  const pages = viewerPage.getByRole('navigation', { name: '顶部导航' })
  await pages.getByRole('button', { name: '俱乐部首页' }).click()
  await viewer.window('floating')
  await seesPicture(popup)
  await pages.getByRole('button', { name: '频道' }).click()
  await press(viewerPage, '还原')
  await seesPicture(viewerPage)
  await until('the popup to close', async () => !(await viewer.hasWindow('screenSharePopup')))
})

test('in full screen the chat beside the picture works with all its tools', async () => {
  await press(viewerPage, '全屏观看')
  await press(viewerPage, '表情')
  const emoji = viewerPage.getByRole('tabpanel').getByRole('button').first()
  await emoji.click()
  await viewerPage.getByRole('textbox', { name: '说点什么吧' }).getByRole('img').waitFor()
  await picture(viewerPage, 'share-fullscreen')
  await press(viewerPage, '退出全屏')
  await seesPicture(viewerPage)
})

test('on other pages the sharer sees that he shares, and its end reaches everybody after all', async () => {
  await go(sharerPage, '/wallet')
  const sign = sharerPage.getByRole('img', { name: '屏幕共享中' })
  await sign.waitFor()
  await picture(sharerPage, 'share-elsewhere')
  platform.control.break({ path: '/screen/share/pause', times: 1, status: 500 })
  // As if the shared window had closed.
  await sharerPage.evaluate(() => window.AppBridge?.trtc.stopScreenShare(true))
  await sign.waitFor({ state: 'detached' })
  for (const page of [viewerPage, ownerPage]) {
    await card(page, '星野辰').getByText('停止推流').waitFor()
  }
  await go(sharerPage, '/clubs/1/channel')
  await share(sharerPage)
  await card(viewerPage, '星野辰').getByRole('button', { name: '观看屏幕' }).waitFor()
})

test('a manager ends a share, wherever its user is', async () => {
  await go(sharerPage, '/wallet')
  await press(ownerPage, '强制解散房间')
  await press(ownerPage, '确定')
  await sharerPage.getByText('管理员已结束您的屏幕共享').waitFor()
  await expectOver(sharerPage)
  await go(sharerPage, '/clubs/1/channel')
})

test('a watched share goes on when the own one ends', async () => {
  await share(sharerPage)
  await share(viewerPage)
  await press(sharerPage, '返回语音房')
  await watch(sharerPage, '林间小鹿')
  await press(viewerPage, '返回语音房')
  await watch(viewerPage, '星野辰')
  await press(sharerPage, '返回语音房')
  await card(sharerPage, '星野辰').getByRole('button', { name: '停止共享' }).click()
  await card(ownerPage, '星野辰').getByText('停止推流').waitFor()
  await seesPicture(sharerPage)
  expect(await isCapturing(sharerPage)).toBe(false)
})

test('whoever goes to another channel is asked, and takes no share along', async () => {
  await enter(viewerPage, '开黑二号')
  const question = viewerPage.getByRole('alertdialog')
  await question.waitFor()
  // The share goes along to the next page, and the question doesn't.
  await go(viewerPage, '/clubs/1')
  await question.waitFor({ state: 'detached' })
  await go(viewerPage, '/clubs/1/channel')
  await enter(viewerPage, '开黑二号')
  await press(viewerPage, '切换并关闭')
  await entered(viewerPage, '开黑二号')
  await card(ownerPage, '林间小鹿').waitFor({ state: 'detached' })
  await until('the capture to end', async () => !(await isCapturing(viewerPage)))
  expect(rooms().map(({ state }) => state)).toEqual(['paused'])
})

test('a free share ends in time, after a warning; a paid one is renewed', async () => {
  platform.control.changeShareRules({ duration: 8, warning: 6 })
  await share(viewerPage)
  await viewerPage.getByText('屏幕共享本次共享时长即将用尽，约 1 分钟后自动结束').waitFor()
  await viewerPage.getByText(/即将结束 00:0\d/).waitFor()
  await picture(viewerPage, 'share-warning')
  await viewerPage.getByRole('article').waitFor({ state: 'detached' })
  await until('the capture to end', async () => !(await isCapturing(viewerPage)))
  // Whoever looks elsewhere is notified of more than this.
  const warned = expect.objectContaining({ title: '屏幕分享即将到期' })
  expect(await viewer.control.notifications()).toContainEqual(warned)

  platform.control.changeShareRules({ duration: 0, lease: 61, warning: 60 })
  const told = await sharer.control.notifications()
  await share(sharerPage)
  await sharerPage.getByRole('button', { name: '停止共享' }).waitFor()
  await go(sharerPage, '/wallet')
  await until('two renewals', async () => calls('share/heartbeat') > 1)
  expect(await sharer.control.notifications()).toEqual(told)
  await go(sharerPage, '/clubs/1/channel')
  platform.control.changeShareRules({ lease: 900 })
})

test('what is shared is recorded', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'recordings-'))
  const setFolder = (screenRecordDir: string) =>
    window.AppBridge?.toolbox.patch({ screenRecordDir })
  await sharerPage.evaluate(setFolder, folder)
  await press(sharerPage, '停止共享')
  const recordedBytes = await countRecordedBytes(sharerPage)
  await share(sharerPage, { recorded: true })
  await sharerPage.getByTitle('本地录制中').filter({ visible: true }).waitFor()
  await seesPicture(sharerPage)
  const shared = await cornerColour(sharerPage)
  // Before its first encoded picture a recording is empty, and leaves no file.
  await until('the first recorded picture', async () => (await recordedBytes()) > 0)
  await press(sharerPage, '停止共享')

  const isRecording = (name: string) => name.endsWith('.webm')
  const file = await until('the file', async () => readdirSync(folder).find(isRecording))
  const recording = readFileSync(join(folder, file)).toString('base64')
  const recorded = await cornerColour(sharerPage, `data:video/webm;base64,${recording}`)
  const differences = recorded.map((part, index) => Math.abs(part - (shared[index] ?? 0)))
  expect(Math.max(...differences)).toBeLessThan(25)
})

/** What the page's next recording holds. */
async function countRecordedBytes(page: Page): Promise<() => Promise<number>> {
  const recording = await page.evaluateHandle(() => {
    const recording = { bytes: 0, recorder: undefined as MediaRecorder | undefined }
    const { start } = MediaRecorder.prototype
    MediaRecorder.prototype.start = function (pieceMs) {
      recording.recorder = this
      this.addEventListener('dataavailable', ({ data }) => {
        recording.bytes += data.size
      })
      start.call(this, pieceMs)
    }
    return recording
  })
  return () =>
    recording.evaluate(({ bytes, recorder }) => {
      recorder?.requestData()
      return bytes
    })
}

test('a talent shares in the room of an order, until its page goes', async () => {
  const order = [...platform.world.orders.values()].find(
    ({ uid, status, exam, talent_uids }) =>
      uid === accountOf(platform, 'customer').uid &&
      status === 2 &&
      !exam &&
      talent_uids.includes(accountOf(platform, 'talent').uid),
  )
  for (const page of [sharerPage, viewerPage]) {
    await page.evaluate(() =>
      window.AppBridge?.preferences.patch({ interaction: { exitRoomBehavior: 'neverAsk' } }),
    )
    await go(page, `/order-rooms/${order?.room_id}?order_no=${order?.order_no}`)
  }
  await press(sharerPage, '进入并关闭')
  for (const page of [sharerPage, viewerPage]) await page.getByText('2 人在线').waitFor()
  await share(sharerPage, { entry: '屏幕共享' })
  for (const page of [sharerPage, viewerPage]) await seesPicture(page)
  await picture(sharerPage, 'share-order-room')
  await press(viewerPage, '观看屏享')
  await viewerPage.getByRole('region', { name: '星野辰' }).waitFor({ state: 'detached' })
  await press(viewerPage, '观看屏享')
  await seesPicture(viewerPage)
  await go(sharerPage, '/wallet')
  await until('the share to end', async () => !(await isCapturing(sharerPage)))
  await viewerPage.getByRole('button', { name: '观看屏享' }).waitFor({ state: 'detached' })
})
