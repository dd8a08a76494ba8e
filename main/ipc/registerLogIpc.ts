export function registerLogIpc(): void {}
