const addresses = import.meta.glob<string>('../../resources/images/*/*', {
  eager: true,
  import: 'default',
  query: '?url',
})

/** The client's own pictures: "./images/", folder, "/" and file name lead to an address. */
export const themeImages: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(addresses).map(([path, address]) => [
    path.replace('../../resources/', './'),
    address,
  ]),
)

/** A picture by its name, with or without a folder; empty when there is none. */
export function resolveThemeImage(
  name: string,
  { theme = 'dark' }: { theme?: 'dark' | 'light' } = {},
): string {
  if (!name || /^(https?:\/\/|data:)/.test(name)) return name

  const path = /^(common|dark|light)\//.test(name) ? name : `${theme}/${name}`
  return (
    themeImages[`./images/${path}`] ??
    themeImages[`./images/${path.replace(/^light\//, 'dark/')}`] ??
    ''
  )
}
