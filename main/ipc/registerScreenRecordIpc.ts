export function registerScreenRecordIpc(): void {}
