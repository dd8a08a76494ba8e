export const contextBridge = {
  exposeInMainWorld(n: string, o: unknown) {
    ;(globalThis as any)[n] = o
  },
}
export const ipcRenderer = {} as any
