/** The one realtime media engine of the desktop process. */
export class TrtcRuntime {
  getActiveScreenShareSourceTitle(): string {
    return ''
  }

  async logout(): Promise<void> {}
}

export const trtcRuntime = new TrtcRuntime()
