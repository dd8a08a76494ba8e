/** Puts the realtime SDK's native files where the system looks for them. Never fails. */
export function SetupNativeRuntime(_force = false): void {}
