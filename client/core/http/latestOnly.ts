/**
 * Of overlapping requests only the newest counts: an older one resolves to nothing, whatever
 * became of it.
 */
export function latestOnly() {
  let newest: Promise<unknown> | undefined

  return async <Answer>(request: Promise<Answer>): Promise<Answer | undefined> => {
    newest = request
    try {
      const answer = await request
      return request === newest ? answer : undefined
    } catch (failure) {
      if (request === newest) throw failure
    }
  }
}
