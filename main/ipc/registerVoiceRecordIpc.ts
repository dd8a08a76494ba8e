export function registerVoiceRecordIpc(): void {}
