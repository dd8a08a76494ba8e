export function registerUpdateIpc(): void {}
