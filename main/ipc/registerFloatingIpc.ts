export function registerFloatingIpc(): void {}
