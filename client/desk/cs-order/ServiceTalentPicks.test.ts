// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { getServiceTalents, type ServiceTalent } from './csOrderApi'
import ServiceTalentPicks from './ServiceTalentPicks.vue'

vi.mock('./csOrderApi')
const talents = Array.from(
  { length: 25 },
  (_, place) =>
    ({ uid: place + 1, nickname: `达人${place + 1}`, online_status: 0 }) as ServiceTalent,
)

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  vi.mocked(getServiceTalents).mockImplementation(async (_, { page = 1, keywords = '' }) => ({
    list: talents
      .filter(({ nickname }) => nickname.includes(keywords))
      .slice(page * 20 - 20, page * 20),
  }))
  // Without a layout, nothing would come near the list's end.
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(500)
})

async function show(props = {}) {
  const picks = mount(ServiceTalentPicks, {
    props: {
      ...{ title: '选择达人', serviceId: 5, needed: 2, excludedUids: [3], modelValue: [] },
      ...{ noServiceText: '请先完成服务筛选', nobodyText: '暂无达人' },
      'onUpdate:modelValue': (modelValue: ServiceTalent[]) => picks.setProps({ modelValue }),
      ...props,
    },
  })
  await flushPromises()
  const row = (uid: number) =>
    picks.findAll('button').find((button) => button.text().startsWith(`达人${uid}离线`))
  return { picks, row }
}

test('who is left out of a full page keeps nobody else from being listed', async () => {
  const { picks, row } = await show()
  expect([row(3), row(25)?.exists()]).toEqual([undefined, true])
  expect(picks.text()).toContain('没有更多了')
})

test('the choice outlives a search, and ends with the number needed', async () => {
  const { picks, row } = await show()
  await row(1)?.trigger('click')
  await picks.get('input').setValue('达人2')
  await vi.advanceTimersByTimeAsync(300)
  expect(row(1)).toBeUndefined()
  await row(21)?.trigger('click')
  expect([picks.get('[role=status]').text(), row(22)?.attributes('disabled')]).toEqual([
    '已选满',
    '',
  ])
  expect(picks.props('modelValue').map(({ uid }) => uid)).toEqual([1, 21])
  await row(21)?.trigger('click')
  expect(picks.get('[role=status]').text()).toBe('1 / 2')
})

test.each([
  [{ serviceId: 0 }, '请先完成服务筛选'],
  [{ excludedUids: talents.map(({ uid }) => uid) }, '暂无达人'],
])('with %o there is nobody to choose', async (props, text) =>
  expect((await show(props)).picks.text()).toContain(text),
)
