/*
 * Checks which entries the context menu offers for a text field, for selected text and for a
 * selection of blanks.
 */
import { expect, test, vi } from 'vitest'
import { textMenu } from './textMenu'

vi.mock('electron', () => import('../testing/fakeElectron'))

test.each([
  ['a text field', true, '', ['剪切', '复制', '粘贴', '全选']],
  ['selected text', false, '订单号 12', ['复制']],
  ['an empty selection', false, ' ', []],
])('the menu of %s', (_where, isEditable, selectionText, labels) => {
  const items = textMenu({ isEditable, selectionText, editFlags: {} as never })
  // Separators have no label and drop out here.
  expect(items.flatMap(({ label }) => label ?? [])).toEqual(labels)
})
