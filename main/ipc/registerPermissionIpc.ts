export function registerPermissionIpc(): void {}
