export function registerScreenshotIpc(): void {}
