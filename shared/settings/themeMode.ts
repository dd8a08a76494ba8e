/** Apart from the settings' schema, which a page needn't load for its theme. */
export const themeModes = ['light', 'dark', 'system'] as const
export type ThemeMode = (typeof themeModes)[number]
