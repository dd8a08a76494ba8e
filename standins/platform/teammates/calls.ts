import { type Calls, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { accountOf } from '../people/rules'
import { talentAt } from '../talents/rules'
import { talentRowOf } from '../talents/views'
import type { World } from '../world'
import type { Teammate } from './records'

export const teammateCalls: Calls = {
  'GET /talent/teammate': ({ world, input, user }) => input.page(teammatesOf(world, user.uid)),

  'GET /talent/teammates': ({ world, input }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    const wanted = input.number('is_cooperate')
    const mates = teammatesOf(world, uid)
    return input.page(mates.filter((mate) => !wanted || mate.is_cooperate === wanted))
  },

  'POST /talent/teammate': ({ world, input, user, account }) => {
    const { uid } = talentAt(world, input.number('talent_id'))
    if (uid === user.uid) throw new Refusal('不能添加自己为队友')
    if (account.teammates.some((mate) => mate.uid === uid)) return
    account.teammates.push({ uid, is_cooperate: 2, created_at: beijingTime() })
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
    return {
      ...talentRowOf(world, talent, accountOf(world, uid)),
      relation_id: uid * 100_000 + mateUid,
      talent_id: talent.id,
      talent_uid: mateUid,
      relation_created_at: (own ?? theirs)?.created_at,
      is_mutual: own && theirs ? 1 : 0,
      is_cooperate: own?.is_cooperate ?? 2,
    }
  })
}
