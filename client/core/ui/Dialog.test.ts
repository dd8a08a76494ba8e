// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, KeepAlive, nextTick, ref } from 'vue'
import Button from './Button.vue'
import Dialog from './Dialog.vue'

test('a dialog stays while its button loads, unless that takes too long', async () => {
  vi.useFakeTimers()
  const open = ref(true)
  const props = {
    title: '充值',
    'onUpdate:open': (wanted: boolean) => {
      open.value = wanted
    },
  }
  const harmless = ref(false)
  const footer = () => h(Button, { loading: true, harmless: harmless.value })
  mount(() => h(Dialog, { ...props, open: open.value }, { footer }), { attachTo: document.body })
  await nextTick()
  const close = () => document.querySelector<HTMLElement>('[aria-label=关闭]')?.click()

  vi.advanceTimersByTime(19_000)
  close()
  expect(open.value).toBe(true)
  vi.advanceTimersByTime(1_000)
  close()
  expect(open.value).toBe(false)

  harmless.value = true
  open.value = true
  await nextTick()
  close()
  expect(open.value).toBe(false)
})

test('a dialog goes with its page, though that is kept', async () => {
  const open = ref(true)
  const props = {
    title: '广播头条',
    'onUpdate:open': (wanted: boolean) => {
      open.value = wanted
    },
  }
  const isShown = ref(true)
  const Page = { render: () => h(Dialog, { ...props, open: open.value }) }
  mount(() => h(KeepAlive, () => (isShown.value ? h(Page) : undefined)))
  isShown.value = false
  await nextTick()
  expect(open.value).toBe(false)
})

test('another page opens no closed dialog while a button of an open one loads', async () => {
  const opened = vi.fn()
  const isShown = ref(true)
  const Page = {
    render: () => [
      h(Dialog, { title: '支付', open: true }, { footer: () => h(Button, { loading: true }) }),
      h(Dialog, { title: '举报', open: false, 'onUpdate:open': opened }),
    ],
  }
  mount(() => h(KeepAlive, () => (isShown.value ? h(Page) : undefined)), {
    attachTo: document.body,
  })
  await nextTick()
  isShown.value = false
  await nextTick()
  expect(opened).not.toHaveBeenCalled()
})
