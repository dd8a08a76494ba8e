export function registerWindowIpc(): void {}
