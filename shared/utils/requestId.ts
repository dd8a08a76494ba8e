/** The hexadecimal digits of a random fraction. */
export const randomHex = (): string => Math.random().toString(16).slice(2)

export const createRequestId = (): string => `${Date.now()}-${randomHex()}`

/** Pages without a secure address have no UUIDs. */
export const randomId = (): string => crypto.randomUUID?.() ?? createRequestId()
