/*
 * Drives the order form against a small filter tree with the club API mocked. `loadedForm` loads
 * the tree and chooses game and mode, and each test then picks level and service through `choose`.
 * The tests check how a change of service reworks ids, companions, gender and price, how a draft
 * survives a reset, and what a bad answer leaves behind.
 */
import { expect, test, vi } from 'vitest'
import { getClubOrderFilters } from '@/client/core/api/club'
import { useClubPlaceOrderForm } from './useClubPlaceOrderForm'

vi.mock('@/client/core/api/club')

const male = { id: 1, name: '男陪' }
const female = { id: 2, name: '女陪' }
const duo = { id: 2, name: '双陪' }
const solo = { id: 1, name: '单陪' }

/**
 * Service id 5 stands under both 711 and 712 with different prices and genders, so a lookup by id
 * alone would mix them up.
 */
const games = [
  {
    id: 7,
    name: '王者峡谷',
    child: [
      {
        id: 71,
        name: '排位赛',
        child: [
          {
            id: 711,
            name: '星耀',
            child: [
              { id: 5, service_id: 91, price: 30, companion: [solo, duo], gender: [female] },
              { id: 6, service_id: 92, price: 20, price_type: 2, companion: [duo] },
            ],
          },
          { id: 712, name: '王者', child: [{ id: 5, price: 50, gender: [male, female] }] },
          { id: 713, name: '巅峰', child: [{ id: 8, talent_id: 3 }] },
        ],
      },
    ],
  },
]

async function loadedForm() {
  vi.mocked(getClubOrderFilters).mockResolvedValue({ games })
  const order = useClubPlaceOrderForm({ clubId: 1 })
  await order.loadFilters()
  // Sets the level before the service, so the old service id is briefly looked up in the new
  // level.
  const choose = (level: string, service: string) => {
    order.selectedLevelId.value = level
    order.selectedServiceId.value = service
  }
  order.selectGame(7)
  order.selectedModeId.value = '71'
  return { ...order, choose }
}

test('a service counts while its whole path is offered, each time with its own terms', async () => {
  const { form, choose, selectGame, canSubmitForm, referencePrice, priceUnit, serviceOptions } =
    await loadedForm()
  // 30 a round × 3 rounds × 2 companions = 180. The only gender on offer is filled in unasked.
  choose('711', '5')
  form.companionTypeId = 2
  form.quantity = 3
  expect(form).toMatchObject({ serviceId: 91, genderId: 2 })
  expect([canSubmitForm.value, referencePrice.value, priceUnit.value]).toEqual([true, 180, '局'])

  // The id stands in the next level too, where another price holds and either gender can be had.
  choose('712', '5')
  // No companions are listed here, so the type falls back to 1 and the price is 50 × 3 × 1 = 150.
  // Gender 2 is still offered and stays.
  expect(form).toMatchObject({ serviceId: 5, companionTypeId: 1, genderId: 2 })
  expect(referencePrice.value).toBe(150)

  // The quantity is still 3 and only the double is offered: 20 × 3 × 2 = 120.
  choose('711', '6')
  expect(form).toMatchObject({ serviceId: 92, companionTypeId: 2, genderId: 2 })
  expect([referencePrice.value, priceUnit.value]).toEqual([120, '小时'])

  choose('713', '6')
  expect([canSubmitForm.value, form.serviceId, referencePrice.value]).toEqual([false, 0, 0])
  expect(serviceOptions.value).toEqual([])

  choose('711', '6')
  // Choosing the same game again still clears the steps below it.
  selectGame(7)
  expect([canSubmitForm.value, form.serviceId]).toEqual([false, 0])
})

test('what one service asks for is not asked of the next', async () => {
  const { form, choose } = await loadedForm()
  choose('712', '5')
  form.genderId = 1
  // Gender 1 was possible in level 712, but 711 offers only 2 for this service.
  choose('711', '5')
  expect(form.genderId).toBe(2)
})

test('a draft comes back as it was, as far as the club still offers it', async () => {
  const { form, choose, captureDraft, applyDraft, resetForm, canSubmitForm } = await loadedForm()
  choose('711', '5')
  Object.assign(form, { companionTypeId: 2, quantity: 4, remark: '请带麦', needAudio: true })
  const draft = captureDraft()
  // A copy, because `form` itself is emptied by the reset.
  const filled = { ...form }

  resetForm()
  expect([canSubmitForm.value, form.quantity, form.companionTypeId]).toEqual([false, 1, 1])
  applyDraft(draft)
  expect([canSubmitForm.value, { ...form }]).toEqual([true, filled])

  resetForm()
  // Service 5 offers companions 1 and 2 and only gender 2, so neither wish can be kept.
  applyDraft({ ...draft, companionTypeId: 3, genderId: 1 })
  expect(form).toMatchObject({ companionTypeId: 1, genderId: 2 })
})

test.each([new Error('offline'), {}, { games: 'none' }])('%o offers nothing', async (answer) => {
  // The form starts with good filters, so an empty result proves that the old games were dropped.
  const { loadFilters, games, filtersLoading } = await loadedForm()
  vi.mocked(getClubOrderFilters).mockImplementation(async () => {
    if (answer instanceof Error) throw answer
    return answer
  })
  await loadFilters()
  expect([games.value, filtersLoading.value]).toEqual([[], false])
})
