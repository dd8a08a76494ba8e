import { expect, test, vi } from 'vitest'
import { request } from '@/client/core/http/request'
import { getExamClubs, getExamOrderFilters } from './examApi'

test.each([
  [[{ id: 1, games: null }], [1]],
  [{ list: [{ id: 1 }, null, { id: 2 }] }, [1, 2]],
  [{ clubs: [{ id: 1 }] }, []],
  [null, []],
])('the answer %o holds the clubs %o', async (answer, ids) => {
  vi.spyOn(request, 'get').mockResolvedValue(answer)
  const { list } = await getExamClubs()
  expect(list.map(({ id }) => id)).toEqual(ids)
  expect(list.flatMap(({ games }) => games)).toEqual([])
})

test('a game may lack maps, prices and ids to write to its examiners', async () => {
  const levels = [
    { id: 3, name: '钻石' },
    { id: 4, exam_price: '88' },
  ]
  const examiners = [{ uid: 5, im_uid: 5 }, { uid: 6, im_user_id: ' t_6 ', im_uid: 7 }, { uid: 8 }]
  vi.spyOn(request, 'get').mockResolvedValue([{ id: 1, maps: [{ id: 2, levels }], examiners }, {}])
  const [game, empty] = (await getExamOrderFilters(1)).list
  expect(game?.maps[0]?.levels.map(({ exam_price }) => exam_price)).toEqual([0, 88])
  expect(game?.examiners.map(({ im_user_id }) => im_user_id)).toEqual(['5', 't_6', ''])
  expect(empty).toMatchObject({ id: 0, maps: [], examiners: [] })
})
