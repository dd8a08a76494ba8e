// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { type Component, h, nextTick } from 'vue'
import Chips from './Chips.vue'
import Field from './Field.vue'
import Input from './Input.vue'
import NumberInput from './NumberInput.vue'
import PictureTiles from './PictureTiles.vue'
import Select from './Select.vue'
import Textarea from './Textarea.vue'

test.each([
  ['input', () => h(Input as Component)],
  ['textarea', () => h(Textarea)],
  ['input', () => h(NumberInput, { modelValue: 1 })],
  ['button', () => h(Select<string>, { options: [] })],
])('a field names its %s, and says what is wrong with it', async (tag, control) => {
  const field = mount(Field, {
    props: { name: '数量', hint: '整数元' },
    slots: { default: control },
  })
  const answer = field.get(`${tag}[id]`)
  const note = () => field.get(`[id="${answer.attributes('aria-describedby')}"]`).text()

  expect(field.get('label').attributes('for')).toBe(answer.attributes('id'))
  expect(note()).toBe('整数元')
  expect(answer.attributes('aria-invalid')).toBeUndefined()

  await field.setProps({ error: '请填写数量' })
  expect(note()).toBe('请填写数量')
  expect(answer.attributes('aria-invalid')).toBe('true')
})

test.each([
  ['50', 50],
  ['2.6', 3],
  ['1000', 999],
  // Who empties a field, or has begun a larger number, isn't done yet.
  ['', undefined],
  ['1', undefined],
])('"%s" counts as %o while it is typed', async (text, counted) => {
  const field = mount(NumberInput, { props: { modelValue: 7, min: 2, max: 999 } })
  const input = field.get('input')
  input.element.value = text
  await input.trigger('input')
  expect(field.emitted('update:modelValue')?.flat()).toEqual(counted && [counted])
})

test('who comes back to a number at once goes on typing', async () => {
  const field = mount(NumberInput, { props: { modelValue: 999 } })
  const input = field.get('input')
  await input.trigger('change')
  await input.setValue('')
  await new Promise(requestAnimationFrame)
  await nextTick()
  expect(input.element.value).toBe('')
})

test.each([
  [{ modelValue: 'a' }, 'a', 'a'],
  [{ modelValue: 'a' }, 'b', 'b'],
  [{ modelValue: 'a', clearable: true }, 'a', undefined],
  [{ modelValue: undefined, clearable: true }, 'a', 'a'],
  [{ modelValue: ['a'], multiple: true }, 'b', ['a', 'b']],
  [{ modelValue: ['a', 'b'], multiple: true }, 'a', ['b']],
  [{ modelValue: undefined, multiple: true }, 'a', ['a']],
])('of the chips %o, pressing %s leaves %o', async (props, pressed, left) => {
  const options = ['a', 'b'].map((value) => ({ value, label: value }))
  const chips = mount(Chips<string, string | string[] | undefined>, {
    props: { ...props, options },
  })
  await chips
    .findAll('button')
    [options.findIndex(({ value }) => value === pressed)]?.trigger('click')
  expect(chips.emitted('update:modelValue')).toEqual([[left]])
})

test('a closed select shows the label alone, whatever its row says', async () => {
  const select = mount(Select<string>, {
    props: { modelValue: '86', options: [{ value: '86', label: '中国' }] },
    slots: { option: () => '中国 +86' },
  })
  await nextTick()
  expect(select.get('button').text()).toBe('中国')
})

test('while a picture is on its way none is added or removed, and the ninth is the last', async () => {
  const tiles = mount(PictureTiles, { props: { pictures: ['a.png', 'b.png'] } })
  const buttons = () => tiles.findAll('button')
  await buttons()[1]?.trigger('click')
  await buttons()[2]?.trigger('click')

  await tiles.setProps({ progress: 45 })
  expect(tiles.text()).toContain('45%')
  for (const button of buttons()) await button.trigger('click')
  expect(tiles.emitted()).toMatchObject({ remove: [[1]], add: [[]] })

  const pictures = Array.from({ length: 9 }, (_, index) => `${index}.png`)
  await tiles.setProps({ progress: undefined, pictures })
  expect(tiles.text()).not.toContain('添加')
})
