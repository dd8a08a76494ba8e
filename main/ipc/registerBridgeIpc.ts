export function registerBridgeIpc(): void {}
