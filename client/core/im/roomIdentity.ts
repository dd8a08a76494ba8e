/**
 * One person is known under several ids: server uid, messaging ids with and without a deployment's
 * name. Two records name the same person when they share one of these keys. The display id is none of
 * them: it may be the uid of somebody else.
 */
const idFields = [
  'id',
  'uid',
  'im_uid',
  'imUid',
  'im_user_id',
  'imUserId',
  'user_id',
  'userId',
  'owner_uid',
  'ownerUid',
] as const

const withoutLeadingZeros = (digits: string) => digits.replace(/^0+(?=\d)/, '')

function keysOfValue(value: unknown): string[] {
  if (!['string', 'number', 'bigint', 'boolean'].includes(typeof value)) return []
  const text = String(value).trim().toLowerCase()
  if (text === '') return []

  const imId = /^(?:(staging_cn|staging|dev|test|prod)_)?(?:t_)?(\d+)$/.exec(text)
  if (!imId?.[2]) return [text]
  const digits = withoutLeadingZeros(imId[2])
  if (imId[1]) return [text, digits, `t_${digits}`]
  if (text.startsWith('t_')) return [text, digits]
  // Display ids of the form 800000NN carry the uid in their last two digits.
  return /^800000\d\d$/.test(text) ? [digits, withoutLeadingZeros(text.slice(-2))] : [digits]
}

const idsOf = (entity: unknown): unknown[] =>
  typeof entity === 'object' && entity !== null
    ? idFields.map((field) => (entity as Record<string, unknown>)[field])
    : [entity]

/** The keys of a record with id fields, or of a plain id. */
export const identityKeysOf = (entity: unknown): Set<string> =>
  new Set(idsOf(entity).flatMap(keysOfValue))

export const identityKeySet = (entities: readonly unknown[]): Set<string> =>
  new Set(entities.flatMap(idsOf).flatMap(keysOfValue))

/** Asked for every member of a room whenever somebody begins to speak. */
export const matchesIdentity = (entity: unknown, keys: ReadonlySet<string>): boolean =>
  keys.size > 0 && idsOf(entity).some((id) => keysOfValue(id).some((key) => keys.has(key)))

/**
 * Finds people by their keys; of several records of one person it's the first. For full rooms, where
 * comparing everybody with everybody takes seconds.
 */
export function finderIn<Person extends object>(people: readonly Person[]) {
  const byKey = new Map<string, Person>()
  for (const person of people.toReversed()) {
    for (const key of identityKeysOf(person)) byKey.set(key, person)
  }
  return (entity: unknown): Person | undefined => {
    const key = [...identityKeysOf(entity)].find((one) => byKey.has(one))
    return key === undefined ? undefined : byKey.get(key)
  }
}
