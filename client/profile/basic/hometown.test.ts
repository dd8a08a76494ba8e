import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { delay } from '@/shared/utils/delay'
import { fetchRegions, type RegionRecord } from './basicInfoApi'
import { useHometown } from './hometown'

vi.mock('./basicInfoApi')

const regions: RegionRecord[] = [
  { id: 1, pid: 0, level: 1, name: '浙江省' },
  { id: 2, pid: 0, level: 1, name: '广东省' },
  { id: 11, pid: 1, level: 2, name: '杭州市' },
  { id: 21, pid: 2, level: 2, name: '东莞市' },
  { id: 111, pid: 11, level: 3, name: '西湖区' },
]
const answer = async ({ pid }: { pid: number }) => regions.filter((region) => region.pid === pid)

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(fetchRegions).mockReset().mockImplementation(answer)
})

async function open(stored: string) {
  const code = ref(stored)
  const hometown = effectScope().run(() => useHometown(code)) as ReturnType<typeof useHometown>
  await delay(0)
  /** Presses an option of a panel, as the selector does. */
  const choose = async (depth: number, name: string) => {
    const option = hometown.levels.value[depth]?.options.find((one) => one.name === name)
    if (!option) throw new Error(`There is no ${name}`)
    hometown.selection.value = [...hometown.selection.value.slice(0, depth), option]
    await delay(0)
  }
  const panels = () => hometown.levels.value.map(({ options }) => options.map(({ name }) => name))
  return { code, hometown, choose, panels }
}

test.each([
  ['1,11,111', '浙江省 / 杭州市 / 西湖区'],
  ['1,11,199', '浙江省 / 杭州市 / 199'],
  ['1,11,111,5', '浙江省 / 杭州市 / 西湖区 / 5'],
  ['', ''],
])('%o is shown as %o and stays what is saved', async (stored, label) => {
  const { code, hometown } = await open(stored)
  expect([hometown.label.value, code.value]).toEqual([label, stored])
})

test('each choice is at once what is shown and saved, also where a city has no districts', async () => {
  const { code, hometown, choose, panels } = await open('1,11,111')
  await choose(0, '广东省')
  expect([code.value, hometown.label.value]).toEqual(['2', '广东省'])
  await choose(1, '东莞市')
  expect([code.value, hometown.label.value]).toEqual(['2,21', '广东省 / 东莞市'])
  expect(panels()[2]).toEqual([])
})

test('the cities of another province are never offered, however the new ones fail', async () => {
  const { hometown, choose, panels } = await open('1,11,111')
  vi.mocked(fetchRegions).mockRejectedValueOnce(new Error('网络异常'))
  await choose(0, '广东省')
  expect(panels().slice(1)).toEqual([[], []])
  await hometown.load()
  expect(panels()[1]).toEqual(['东莞市'])
})

test('all who ask at once share one request for each level', async () => {
  await Promise.all([open('1,11,111'), open('1,11,111')])
  expect(fetchRegions).toHaveBeenCalledTimes(3)
})
