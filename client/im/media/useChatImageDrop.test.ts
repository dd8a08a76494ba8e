// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { showToast } from '@/client/core/http/toast'
import { useChatImageDrop } from './useChatImageDrop'

vi.mock('@/client/core/http/toast', () => ({ showToast: vi.fn() }))

document.body.innerHTML = `
  <main>
    <div data-image-drop-zone="feed"><p></p><form data-image-drop-zone="composer"></form></div>
    <header></header>
  </main>`
beforeEach(() => vi.mocked(showToast).mockClear())

function drop(place: string, names: string[], enabled = true) {
  const chat = useChatImageDrop(enabled)
  const files = names.map((name) => new File(['a'], name))
  const dataTransfer = { types: ['Files'], files }
  const target = document.querySelector(place)
  chat.onDrop({ target, dataTransfer, preventDefault() {} } as unknown as DragEvent)
  return { open: chat.dialogOpen.value, names: chat.files.value.map(({ name }) => name) }
}

test('what a chat can carry waits for its names, pictures first', () => {
  expect(drop('p', ['a.mp3', 'b.txt', 'c.png'])).toEqual({ open: true, names: ['c.png', 'a.mp3'] })
  expect(showToast).toHaveBeenCalledOnce()
  expect(drop('p', ['b.txt'])).toEqual({ open: false, names: [] })
})

test.each([
  ['the composer', 'form', true],
  ['nothing', 'header', true],
  ['a closed chat', 'p', false],
])('files dropped on %s are left alone', (_, place, enabled) => {
  expect(drop(place, ['c.png'], enabled).open).toBe(false)
})
