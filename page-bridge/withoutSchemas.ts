/**
 * Takes the place of the schema library in the bridge script, which reads the channel tables but
 * never checks a payload: every call and every field answers the same empty object.
 */
// biome-ignore lint/suspicious/noExplicitAny: it stands for any schema whatever
const nothing: any = new Proxy(() => nothing, {
  get: (_target, key) => (key === Symbol.iterator ? undefined : nothing),
  apply: () => nothing,
})

export const z = nothing
