import { expect, test } from 'vitest'
import type { UserVolumes } from '@/shared/ipc/TrtcIpc'
import { picture, until } from './support/client'
import { hear } from './support/hear'
import { enterMediaRoom, frameNumber, shareScreen, showScreen } from './support/sharedScreen'
import { accountOf, signIn, startTogether } from './support/signIn'

const {
  platform,
  people: [{ client: customer, page: customerPage }, { client: talent, page: talentPage }],
} = await startTogether('customer', 'talent')

const write = (text: string) =>
  customerPage.evaluate((message) => window.AppBridge?.im.request('sendC2cText', message), {
    userID: `t_${accountOf(platform, 'talent').uid}`,
    text,
  })

async function unreadMessages() {
  const toolbar = talentPage.getByRole('complementary', { name: '右侧工具栏' })
  return Number(await toolbar.getByRole('button', { name: '消息' }).innerText())
}

test('a message is counted, heard and flashed, and one that came while offline is not lost', async () => {
  const before = await until('the first count', unreadMessages)
  const sounds = await talentPage.evaluateHandle(() => {
    const played: string[] = []
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      played.push(this.src)
      return play.call(this)
    }
    return played
  })
  await talentPage.evaluate(() => window.AppBridge?.window.minimizeToTray())

  // The main window is there before its messaging session.
  await until('the message sent', () => write('在吗').catch(() => false))
  await until('the message on the badge', async () => (await unreadMessages()) === before + 1)
  await until('the taskbar to flash', async () => (await talent.look('main'))?.flashing)
  await until('a sound', async () => (await sounds.jsonValue()).length > 0)
  expect(await sounds.jsonValue()).toEqual([expect.stringContaining('message-2')])

  platform.control.disconnect({ uid: accountOf(platform, 'talent').uid })
  await write('还在吗')
  await until('the missed message', async () => (await unreadMessages()) === before + 2)
})

test('a change made in another window shows at once and outlives the next one made here', async () => {
  await talentPage.evaluate(() => window.AppBridge?.window.openMessageWindow())
  const messages = await talent.window('message')
  await talentPage.getByRole('button', { name: '设置', exact: true }).click()
  await talentPage.getByRole('button', { name: '通知设置' }).click()

  await messages.evaluate(() =>
    window.AppBridge?.preferences.patch({ notification: { volume: 35 } }),
  )
  const volume = talentPage.getByRole('slider', { name: '提示音音量' })
  await until('the volume', async () => (await volume.getAttribute('aria-valuenow')) === '35')
  await talentPage.getByRole('switch', { name: '订单提示音' }).click()
  await until('both changes on disk', async () => {
    const stored = await messages.evaluate(() => window.AppBridge?.preferences.get())
    return stored?.notification.volume === 35 && !stored.notification.orderSoundEnabled
  })
  await messages.evaluate(() => void window.AppBridge?.window.close())
})

test('a device that is taken gives way to the default', async () => {
  await talentPage.getByRole('button', { name: '语音设置' }).click()
  const output = talentPage.getByRole('combobox', { name: '输出设备' })
  await output.click()
  await talentPage.getByRole('option', { name: '蓝牙耳机（被占用）' }).click()
  await talentPage.getByText('设备正被其他程序占用').waitFor()
  await output.getByText('系统默认').waitFor()
})

test('two people in one room hear each other, and one sees what the other shares', async () => {
  const [sharer] = await Promise.all([
    enterMediaRoom(talentPage, accountOf(platform, 'talent').uid),
    enterMediaRoom(customerPage, accountOf(platform, 'customer').uid),
  ])
  const volumes = await hear(customerPage, 'trtc', 'onUserVolumes')
  const isHeard = async () => {
    const latest = (await volumes()).at(-1) as UserVolumes | undefined
    return latest?.userVolumes.some(({ userId, volume }) => userId === sharer && volume > 0)
  }
  await talentPage.evaluate(async () => {
    const { voice } = (await window.AppBridge?.preferences.get()) ?? {}
    const voiceSnapshot = voice && { ...voice, inputMode: 'free' as const }
    await window.AppBridge?.trtc.applyVoicePreferences({ publishingAllowed: true, voiceSnapshot })
  })
  await until('a voice', isHeard)
  await talentPage.evaluate(() =>
    window.AppBridge?.trtc.applyVoicePreferences({ publishingAllowed: false }),
  )
  await until('silence', async () => !(await isHeard()))

  await shareScreen(talentPage)
  await until('the share to be known', () =>
    customerPage.evaluate(
      async (owner) => (await window.AppBridge?.trtc.getScreenShareState())?.ownerUserId === owner,
      sharer,
    ),
  )
  expect(await showScreen(customerPage, sharer, false)).toEqual({ success: true })
  const first = await frameNumber(customerPage)
  await until('a later frame', async () => (await frameNumber(customerPage)) > first)
  await picture(customerPage, 'shared-screen')
})

test('signing in elsewhere ends the session here, says so, and stays signed in', async () => {
  await customerPage.evaluate(async () => {
    await window.AppBridge?.auth.logout()
    void window.AppBridge?.auth.returnToAuth()
  })
  const rounds = [
    { comer: customer, goer: talent },
    { comer: talent, goer: customer },
  ]
  for (const { comer, goer } of rounds) {
    await signIn(comer, platform, 'talent')
    const auth = await goer.window('auth')
    await auth.getByText('账号已在其他设备登录，请重新登录').waitFor()
    await until('the main window to close', async () => !(await goer.hasWindow('main')))
    expect(await comer.hasWindow('main')).toBe(true)
  }
})
