export function registerToolboxIpc(): void {}
