// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { h, nextTick, shallowRef } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import type { ScreenCaptureSource } from '@/shared/ipc/TrtcIpc'
import { toScreenPackageInfo } from '../api/records'
import { type ScreenRecorderStatus, screenRecorder } from '../recorder/ScreenRecorder'
import RoomScreenRecordControl from './RoomScreenRecordControl.vue'
import RoomScreenSharePicker from './RoomScreenSharePicker.vue'
import RoomScreenShareSettings from './RoomScreenShareSettings.vue'
import ScreenShareQualityBlock from './ScreenShareQualityBlock.vue'

// Drives the share dialogs as a user would, by pressing buttons found in the document, and checks
// what they emit. Vitest hoists this mock above the imports, so the components get a `showToast`
// that merely records its calls.
vi.mock('@/client/core/http/toast')
enableAutoUnmount(afterEach)
beforeEach(() => void installFakeAppBridge())

/**
 * The id equals the name, so a started share reports `sourceId: '峡谷'` for the window of that name.
 */
const source = (type: ScreenCaptureSource['type'], name: string) =>
  ({ id: name, type, name }) as ScreenCaptureSource
const screen = source('screen', '屏幕 1')
const windows = [source('window', '峡谷'), source('window', '笔记')]
/**
 * Goes through the real conversion from the server's field names, so these tests also depend on
 * `toScreenPackageInfo`. One use is left unless a test says otherwise.
 */
const packageUpTo = (max_resolution: string, max_fps: number, remain_times = 1) =>
  toScreenPackageInfo({ capability: { max_resolution, max_fps }, quota: { remain_times } })

/**
 * One Pinia for the whole file: whatever a component puts into a store is still there in the next
 * test that mounts with it.
 */
const global = { plugins: [createPinia()] }
/** By its text, or by that of the label around it. */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(
    (one) => (one.textContent || one.closest('label')?.textContent)?.trim() === name,
  )
/**
 * Gives `undefined` when there is no such button, so an expected `false` also proves that the
 * button is on show.
 */
const isDisabled = (name: string) => button(name)?.disabled
/**
 * The helpers search the document and not the wrapper, because the dialogs render outside the
 * element they are mounted in.
 */
const chosen = () => document.querySelector('[aria-pressed=true]')?.textContent
const text = () => document.querySelector('[role=dialog]')?.textContent
/**
 * Presses one after another and waits for a render between them, so a name may belong to a button
 * that the press before has just brought up. A name that matches nothing is skipped.
 */
async function press(...names: string[]) {
  for (const name of names) {
    const pressed = button(name)
    // Tabs listen to the pointer, everything else to the click.
    pressed?.dispatchEvent(new MouseEvent('mousedown', { button: 0, bubbles: true }))
    // A disabled button ignores `click()`, which lets a test press one and then check that nothing
    // was emitted.
    pressed?.click()
    await nextTick()
  }
}

type QualityProps = InstanceType<typeof ScreenShareQualityBlock>['$props']
type PickerProps = InstanceType<typeof RoomScreenSharePicker>['$props']
async function pick(props: Partial<PickerProps> = {}) {
  const picker = mount(RoomScreenSharePicker, {
    props: { open: true, sources: [screen, ...windows], loading: false, pending: false, ...props },
    global,
  })
  await nextTick()
  // The payload of the latest start, or `undefined` when there was none.
  return { picker, started: () => picker.emitted('start')?.at(-1)?.[0] }
}

test('a window is proposed first, and a list that comes anew keeps the choice', async () => {
  const { picker, started } = await pick({ sources: [] })
  expect(isDisabled('下一步')).toBe(true)
  await picker.setProps({ sources: [screen] })
  // With no window to propose, the choice falls back to the screen.
  expect(chosen()).toBe('屏幕 1')
  await press('应用窗口')
  expect([text(), isDisabled('下一步')]).toEqual([
    expect.stringContaining('没有可共享的应用窗口'),
    true,
  ])
  await picker.setProps({ sources: [screen, ...windows] })
  // The window tab was empty and nothing was chosen; the first window to arrive is picked at once.
  expect(chosen()).toBe('峡谷')

  // Moves on to the second step and turns recording on, so that the next list arrives in the
  // middle of the user's choices.
  await press('笔记', '下一步', '本地录制')
  await picker.setProps({ sources: [...windows, screen] })
  // The new list leads back to the first step but keeps the chosen window, although the order has
  // changed.
  expect([chosen(), isDisabled('下一步')]).toEqual(['笔记', false])
  await press('下一步', '开始共享')
  // The recording choice did not survive the new list.
  expect(started()).toMatchObject({ sourceId: '笔记', recordEnabled: false })
  // Going back and forth by hand does keep the recording choice, unlike a new list.
  await press('本地录制', '上一步', '下一步', '开始共享')
  expect(started()).toMatchObject({ recordEnabled: true, recordDir: '' })
})

test.each<[string, Partial<PickerProps>, string, boolean]>([
  ['a start', {}, '开始共享', true],
  ['a start without recording', { showRecord: false }, '开始共享', false],
  ['a switch', { switchMode: true }, '切换共享', false],
])('%s reports what the package allows', async (_case, props, action, records) => {
  const { picker, started } = await pick({ package: null, ...props })
  await press('下一步')
  // Checked on the second step, where the recording box would be.
  expect(text()?.includes('录制')).toBe(records)
  // The package may come after the choice.
  await picker.setProps({ package: packageUpTo('720p', 15) })
  // The start must carry the limits that came in late, 720p at 15 frames, and not what was
  // selected while no package was known.
  await press(action)
  const quality = { sourceId: '峡谷', resolution: '720p', fps: 15 }
  const capture = { captureMouse: true, captureChildWindow: true, systemAudio: true }
  // Spreading `false` adds nothing, so without recording the payload must have neither record
  // field set.
  const record = records && { recordEnabled: false, recordDir: '' }
  expect(started()).toEqual({ ...quality, ...capture, ...record })
})

test('a used-up package starts nothing, but what is paid for goes on', async () => {
  // The last 0 is the number of uses left.
  const { picker, started } = await pick({ package: packageUpTo('', 0, 0) })
  await press('下一步', '套餐额度已用尽')
  expect(isDisabled('套餐额度已用尽')).toBe(true)
  await picker.setProps({ quotaExempt: true })
  expect(isDisabled('开始共享')).toBe(false)
  // Switching the source of a running share uses up nothing new, so the empty package does not
  // block it.
  await picker.setProps({ quotaExempt: false, switchMode: true })
  expect(isDisabled('切换共享')).toBe(false)
  await picker.setProps({ pending: true })
  await press('正在启动…')
  const pressEscape = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  pressEscape()
  // While a start is pending there is no way back and no closing. `undefined` also covers the
  // press on the used-up button further up.
  expect([isDisabled('上一步'), started()]).toEqual([true, undefined])
  expect(picker.emitted('update:open')).toBeUndefined()
  await picker.setProps({ pending: false })
  pressEscape()
  // Exactly one event: the Escape pressed while pending was dropped, not kept for later.
  expect(picker.emitted('update:open')).toEqual([[false]])
})

test('the settings begin with those of the share, and their record box acts at once', async () => {
  const settings = {
    resolution: '4k' as const,
    fps: 60 as const,
    captureMouse: false,
    captureChildWindow: true,
    systemAudio: true,
  }
  const dialog = mount(RoomScreenShareSettings, {
    props: { open: true, settings, pending: false, allowRecord: true },
    global,
  })
  await nextTick()
  // Turns the mouse on, from `false` in the given settings, before going on to the quality step.
  await press('显示鼠标', '下一步')
  expect(text()).toContain('预估码率约 10000 kbps（最低 5000 kbps）')
  await press('本地录制')
  // Emitted before the settings are applied: the record box does not wait for that button.
  expect(dialog.emitted('recordConfigChange')).toEqual([[{ enabled: true, dir: '' }]])
  await press('应用设置')
  // The 4k of the given settings comes back as 1440p. Apart from the mouse, which the user
  // changed, the rest is passed on as it came.
  const applied = { ...settings, resolution: '1440p', captureMouse: true }
  expect(dialog.emitted('apply')).toEqual([[applied]])
  await dialog.setProps({ pending: true, settings: { ...settings, captureMouse: true } })
  // New settings that arrive while the change is pending leave the dialog on its second step.
  expect(button('下一步')).toBeUndefined()
  await dialog.setProps({ pending: false, settings: { ...settings, resolution: '720p' } })
  // With nothing pending, changed settings bring the dialog back to its first step.
  expect(button('下一步')).toBeDefined()
})

test('the record box tells how the recording goes, and each of its failures once', async () => {
  // Changes the shared recorder itself and then notifies its listeners. The recorder outlives the
  // test, so its last status stays for whatever runs later in this file.
  const status = (news: Partial<ScreenRecorderStatus>) => {
    Object.assign(screenRecorder.status, news)
    screenRecorder.notify()
    return nextTick()
  }
  const reveal = vi.fn(() => Promise.reject(new Error()))
  installFakeAppBridge({ screenRecord: { reveal } })
  // This failure is older than the control, so it must not be announced; it is missing from the
  // toasts at the end.
  await status({ lastError: '录屏启动失败' })
  const control = mount(RoomScreenRecordControl, { props: { showStatus: true }, global })
  await status({ state: 'recording', elapsedSeconds: 61, lastError: null })
  expect(control.text()).toContain('01:01 录制中')
  await status({ state: 'stopping', elapsedSeconds: 0 })
  expect(control.text()).toContain('00:00 处理中')
  await status({ state: 'idle', lastError: '录屏文件名无效', lastSavedPath: '/a.webm' })
  // Notifies again with the same error still in place, which must not raise a second toast.
  await status({})
  // The button that shows the saved file has neither role nor label, and this is how it is told
  // from the others.
  await control.get('button:not([role]):not([aria-label])').trigger('click')
  expect(reveal).toHaveBeenCalledWith({ path: '/a.webm' })
  // The rejected `reveal` has to settle before its toast can be seen.
  await flushPromises()
  expect(vi.mocked(showToast).mock.calls).toEqual([
    ['录屏文件名无效', 'error'],
    ['无法打开文件位置', 'error'],
  ])
})

test('a quality above the package is told back once, and its tile says why it is closed', async () => {
  // A `shallowRef` reacts only when its value is replaced, so `take` builds a new object for the
  // host to render again.
  const chosen = shallowRef<QualityProps>({
    resolution: '1440p',
    fps: 60,
    packageInfo: packageUpTo('1080p', 30),
  })
  const told: Partial<QualityProps>[] = []
  const take = (news: Partial<QualityProps>) => {
    told.push(news)
    chosen.value = { ...chosen.value, ...news }
  }
  const host = mount(() =>
    h(ScreenShareQualityBlock, {
      ...chosen.value,
      'onUpdate:resolution': (resolution) => take({ resolution }),
      'onUpdate:fps': (fps) => take({ fps }),
    }),
  )
  await nextTick()
  // Each excess is corrected once, from 1440p to 1080p and from 60 to 30. After the host has taken
  // the new values, nothing further is emitted.
  expect(told).toEqual([{ resolution: '1080p' }, { fps: 30 }])
  const closed = host.findAll('button:disabled').map((tile) => tile.attributes('title'))
  expect(closed).toEqual(['套餐上限 1080p', '套餐上限 30 帧'])
})
