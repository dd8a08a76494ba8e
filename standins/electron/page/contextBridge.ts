/**
 * Puts a value on the page's global object under a name that scripts can't reassign.
 */
export const contextBridge = {
  exposeInMainWorld(name: string, value: unknown): void {
    Object.defineProperty(globalThis, name, { value, enumerable: true })
  },
}
