// @vitest-environment happy-dom

import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import ContextMenu from '@/client/core/ui/ContextMenu.vue'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import RoomMemberContextMenuContent from './RoomMemberContextMenuContent.vue'

const member: RoomMemberView = {
  id: '5',
  uid: 5,
  name: '小满',
  role: '',
  roleLevel: 2,
  avatar: '',
  presence: 'online',
}

beforeEach(() => setActivePinia(createPinia()))
afterEach(() => {
  document.body.innerHTML = ''
})

async function openMenu(props: object) {
  const shown = shallowRef(props)
  const menu = mount(ContextMenu, {
    slots: {
      default: '<button>座位</button>',
      menu: () => h(RoomMemberContextMenuContent, { member, ...shown.value }),
    },
    attachTo: document.body,
  })
  await menu.get('button').trigger('contextmenu')
  await flushPromises()
  const entries = () => [...document.querySelectorAll<HTMLElement>('[role=menuitem]')]
  return {
    shown,
    names: () => entries().map((entry) => entry.textContent?.trim()),
    async choose(name: string) {
      entries()
        .find((entry) => entry.textContent?.trim() === name)
        ?.click()
      await flushPromises()
    },
  }
}

const allowed = {
  isVoiceChannel: true,
  canInviteToMic: true,
  canManageRole: true,
  canSetCustomerService: true,
  canKickFromRoom: true,
  canCsPlaceOrder: true,
  canMoveToChannel: true,
}
const toMember = ['查看资料', '小满', '私信 TA', '打赏']
const toStaff = ['代客下单', '移动到其他频道', '取消房管', '设为客服', '踢出频道', '举报']

test.each([
  [{}, [...toMember, '举报']],
  [{ isVoiceChannel: true, localMuted: true }, [...toMember, '收听此人', '举报']],
  [allowed, [...toMember, '抱上麦', '取消收听', ...toStaff]],
  [{ self: true, isVoiceChannel: true, canCsPlaceOrder: true }, ['查看资料', '代客下单']],
  [{ ...allowed, peerActionsOnly: true }, ['私信 TA', '取消收听', '踢出房间', '举报']],
  [{ ...allowed, peerActionsOnly: true, self: true }, []],
])('with %j the menu offers %j', async (props, names) => {
  expect((await openMenu(props)).names()).toEqual(names)
})

test.each([
  ['取消房管', '确认将「小满」取消房管？', [member, 0]],
  ['设为客服', '确认将「小满」设为客服？', [member, 4]],
  ['踢出频道', '确认将「小满」踢出当前频道？', [member]],
])('"%s" is asked about, and told though the menu has gone', async (name, question, told) => {
  const onChosen = vi.fn()
  const dialog = useAppConfirmDialogHost()
  for (const isAgreed of [false, true]) {
    const { choose, names } = await openMenu({
      ...allowed,
      onSetRole: onChosen,
      onKickRoom: onChosen,
    })
    await choose(name)
    expect(names()).toEqual([])
    expect(dialog.pendingConfirm?.description).toBe(question)
    dialog.close(isAgreed)
    await flushPromises()
  }
  expect(onChosen.mock.calls).toEqual([told])
})

test('a drag isn’t held up by the changes that it makes', async () => {
  const onUpdateLocalVolume = vi.fn()
  const props = { isVoiceChannel: true, localVolume: 50, onUpdateLocalVolume }
  const { shown } = await openMenu({ ...props, audioPending: true })
  const slider = () => document.querySelector('[role=slider]')
  const isHeld = () => slider()?.hasAttribute('data-disabled')
  expect(isHeld()).toBe(true)

  shown.value = props
  await flushPromises()
  slider()?.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }))
  expect(onUpdateLocalVolume.mock.calls).toEqual([[member, 51]])
  shown.value = { ...props, audioPending: true }
  await flushPromises()
  expect(isHeld()).toBe(false)
})
