import { type Calls, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { notify } from '../notifications/rules'
import { accountOf } from '../people/rules'
import { priceOf, talentAt } from '../talents/rules'
import { talentRowOf } from '../talents/views'
import type { World } from '../world'
import type { Teammate } from './records'
import { sharesOrdersWith } from './rules'

export const teammateCalls: Calls = {
  'GET /talent/teammate': ({ world, input, user }) => input.page(teammatesOf(world, user.uid)),

  'GET /talent/teammates': ({ world, input }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    const serviceId = input.number('service_id')
    const mates = teammatesOf(world, uid)
      .filter((mate) => !input.number('is_cooperate') || sharesOrdersWith(world, uid, mate.uid))
      .map((mate) => (serviceId ? { ...mate, price: priceOf(world, mate.uid, serviceId) } : mate))
    return input.page(mates)
  },

  'POST /talent/teammate': ({ world, input, user, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    if (uid === user.uid) throw new Refusal('不能添加自己为队友')
    if (account.teammates.some((mate) => mate.uid === uid)) return
    const asked = accountOf(world, uid).teammates.some((mate) => mate.uid === user.uid)
    account.teammates.push({ uid, is_cooperate: 1, created_at: beijingTime() })
    notify(world, {
      uid,
      title: asked ? '固定队友已确认' : '新的队友申请',
      content: asked
        ? `${user.nickname} 和你成为了固定队友。`
        : `${user.nickname} 想和你成为固定队友，去 TA 的主页确认吧。`,
    })
  },

  'DELETE /talent/teammate': ({ world, input, user, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    const other = accountOf(world, uid)
    account.teammates = account.teammates.filter((mate) => mate.uid !== uid)
    other.teammates = other.teammates.filter((mate) => mate.uid !== user.uid)
  },

  'POST /talent/teammate/cooperate': ({ world, input, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    const mate = account.teammates.find((mate) => mate.uid === uid)
    if (!mate) throw new Refusal('对方不是你的固定队友')
    mate.is_cooperate = input.number('is_cooperate')
  },
}

function teammatesOf(world: World, uid: number) {
  const asked = accountOf(world, uid).teammates
  const askedBy = [...world.accounts].flatMap(([other, { teammates }]) =>
    teammates.filter((mate) => mate.uid === uid).map((mate): Teammate => ({ ...mate, uid: other })),
  )
  const uids = new Set([...asked, ...askedBy].map((mate) => mate.uid))
  return [...uids].flatMap((mateUid) => {
    const talent = world.talents.get(mateUid)
    if (!talent) return []
    const own = asked.find((mate) => mate.uid === mateUid)
    const theirs = askedBy.find((mate) => mate.uid === mateUid)
    const row = talentRowOf(world, talent, accountOf(world, uid))
    return {
      ...row,
      online_status: row.status,
      online_status_name: row.status_name,
      relation_id: uid * 100_000 + mateUid,
      talent_id: talent.id,
      talent_uid: mateUid,
      relation_created_at: (own ?? theirs)?.created_at,
      is_mutual: own && theirs ? 1 : 0,
      is_cooperate: own?.is_cooperate ?? 2,
    }
  })
}
