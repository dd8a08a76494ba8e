export function registerAppIpc(): void {}
