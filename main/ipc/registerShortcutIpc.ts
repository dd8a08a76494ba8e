export function registerShortcutIpc(): void {}
