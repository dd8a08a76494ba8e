import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { getCurrentUserInfo, getUserPhotos, setProfileCover } from '@/client/core/api/user'
import { addMyPhoto, deleteMyPhotos, getMyPhotos } from './photoApi'

test('others see a new photo only after its audit', async () => {
  const platform = await openPlatform()
  checkCalls(platform).as(people.customer)
  const url = 'new.png'
  await addMyPhoto({ url })
  const own = await getMyPhotos()
  expect(own.list[0]).toMatchObject({ url, audit_status: 0 })
  const seen = await getUserPhotos({ id: people.customer, page: 1, size: 20 })
  expect(seen.list).not.toContainEqual(expect.objectContaining({ url }))
  platform.control.auditPhotos({ uid: people.customer, status: 2 })
  await setProfileCover(url)
  expect((await getCurrentUserInfo()).cover).toBe(url)
  await deleteMyPhotos([own.list[0]?.id ?? 0])
  expect((await getMyPhotos()).total).toBe(own.total - 1)
})
