import type { SdkCallback, SdkInstance } from '../sdk/contract'

type SdkCall = [operation: string, ...args: unknown[]]

/**
 * An instance of the SDK that does nothing but remember its calls. Given operations answer in its
 * place; one given as undefined is missing, as in an older version.
 */
export function fakeSdk(own: Partial<SdkInstance> = {}) {
  const calls: SdkCall[] = []
  let callback: SdkCallback = () => {}

  const instance = new Proxy(own, {
    get(operations, name: string) {
      const operation = operations[name as keyof SdkInstance] as
        | ((...args: unknown[]) => unknown)
        | undefined
      if (name in operations && !operation) return undefined
      return (...args: unknown[]) => {
        calls.push([name, ...args])
        if (name === 'setTRTCCloudCallback') callback = args[0] as SdkCallback
        return operation?.(...args)
      }
    },
  }) as SdkInstance

  return {
    instance,
    calls,
    /** The arguments of each call of one operation. */
    callsOf: (operation: keyof SdkInstance) =>
      calls.filter(([name]) => name === operation).map(([, ...args]) => args),
    /** The SDK says something to whoever listens now. */
    say: (name: string, record: Record<string, unknown> = {}) => callback([name, record]),
  }
}
