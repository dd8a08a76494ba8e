// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, KeepAlive, nextTick, ref } from 'vue'
import { useKeepAliveScrollRestore } from './useKeepAliveScrollRestore'

test('a list on a kept page gets its place back, and its listeners hear of it', async () => {
  const heard: number[] = []
  const Page = defineComponent({
    setup() {
      const list = ref<HTMLElement>()
      useKeepAliveScrollRestore(list)
      return () => h('div', { ref: list, onScroll: () => heard.push(list.value?.scrollTop ?? -1) })
    },
  })
  const shown = ref(true)
  const view = mount(() => h(KeepAlive, () => (shown.value ? h(Page) : undefined)), {
    attachTo: document.body,
  })
  const list = view.find('div').element
  await nextTick()
  list.scrollTop = 800
  list.dispatchEvent(new Event('scroll'))

  shown.value = false
  await nextTick()
  // A browser drops the offset of what it takes off the page, and says so.
  list.scrollTop = 0
  list.dispatchEvent(new Event('scroll'))
  shown.value = true
  await nextTick()
  await nextTick()

  expect(list.scrollTop).toBe(800)
  expect(heard.at(-1)).toBe(800)
})
