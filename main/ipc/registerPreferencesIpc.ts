export function registerPreferencesIpc(): void {}
