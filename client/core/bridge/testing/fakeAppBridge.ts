import { type Mock, vi } from 'vitest'
import type { AppBridge } from '@/page-bridge/appBridge'

type Spaces = {
  [Name in keyof AppBridge as AppBridge[Name] extends string ? never : Name]: AppBridge[Name]
}
type Answers = Partial<Pick<AppBridge, 'role' | 'platform'>> & {
  [Name in keyof Spaces]?: Partial<Spaces[Name]> | undefined
}
type Fake<Space> = {
  [Name in keyof Space]: Space[Name] extends (...sent: never[]) => unknown
    ? Mock<Space[Name]>
    : Space[Name]
}
type Payload<Subscribe> = Subscribe extends (callback: (payload: infer Sent) => void) => unknown
  ? Sent
  : never

export type FakeAppBridge = { [Name in keyof Spaces]: Fake<Spaces[Name]> } & {
  /** Sends an event to everyone who subscribed: `emit('auth', 'onSessionChanged', { token })`. */
  emit<Space extends keyof Spaces, Event extends keyof Spaces[Space]>(
    space: Space,
    event: Event,
    payload: Payload<Spaces[Space][Event]>,
  ): void
}

/**
 * Gives the page under test a bridge whose every method is a mock that resolves to nothing, unless
 * `answers` says otherwise. A space set to undefined is absent. As on the real road, payloads are
 * structured clones: a reactive proxy or a function among them is refused.
 */
export function installFakeAppBridge(answers: Answers = {}): FakeAppBridge {
  const subscribers = new Map<string, Set<(payload: unknown) => void>>()
  const subscribersOf = (event: string) => {
    const known = subscribers.get(event) ?? new Set()
    subscribers.set(event, known)
    return known
  }

  function method(space: string, name: string, answer: unknown) {
    if (typeof answer === 'function') {
      return vi.fn((...sent: unknown[]) =>
        answer(...(isEvent(name) ? sent : structuredClone(sent))),
      )
    }
    if (!isEvent(name)) return vi.fn(async (...sent: unknown[]) => void structuredClone(sent))
    return vi.fn((callback: (payload: unknown) => void) => {
      // Given twice, a callback runs twice.
      const subscriber = (payload: unknown) => callback(payload)
      subscribersOf(`${space}.${name}`).add(subscriber)
      return () => subscribersOf(`${space}.${name}`).delete(subscriber)
    })
  }

  const spaceOf = (space: string, given: object = {}) =>
    new Proxy({} as Record<string, unknown>, {
      get(made, name: string) {
        made[name] ??= method(space, name, Reflect.get(given, name))
        return made[name]
      },
    })

  const { role = 'main', platform = 'win32', ...spaces } = answers
  const bootstrap = { windowRole: role, userDataPath: '', buildInfo: {}, ...answers.bootstrap }
  const given: Record<string, unknown> = {
    auth: signedOut,
    ...spaces,
    ...(answers.auth && { auth: { ...signedOut, ...answers.auth } }),
    role,
    platform,
    bootstrap,
    emit: (space: string, event: string, payload: unknown) => {
      for (const tell of subscribersOf(`${space}.${event}`)) tell(structuredClone(payload))
    },
  }
  const bridge = new Proxy({} as Record<string, unknown>, {
    get(made, name: string) {
      if (['role', 'platform', 'bootstrap', 'emit'].includes(name)) return given[name]
      if (name in given && given[name] === undefined) return undefined
      made[name] ??= spaceOf(name, given[name] as object)
      return made[name]
    },
  })

  vi.stubGlobal('window', Object.assign(globalThis.window ?? {}, { AppBridge: bridge }))
  return bridge as unknown as FakeAppBridge
}

const signedOut = { getSessionSync: () => ({ token: null }) }
const isEvent = (name: string) => /^on[A-Z]/.test(name)
