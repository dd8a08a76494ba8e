export function registerUserDataIpc(): void {}
