export function registerTrtcIpc(): void {}
