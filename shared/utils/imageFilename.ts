export const imageExtensions = ['.png', '.jpg', '.jpeg', '.gif', '.webp', '.svg', '.bmp']

const extensionsByContentType = {
  jpeg: '.jpg',
  png: '.png',
  gif: '.gif',
  webp: '.webp',
  svg: '.svg',
  bmp: '.bmp',
}

const extension = /\.[a-z\d]+$/i

/** Without what no file system takes, and without an address's query. */
export function cleanFilename(name: string): string {
  return name
    .replace(/[?#].*$/s, '')
    .replace(/[\\/:*?"<>|]+/g, '-')
    .replace(/\s+/g, ' ')
    .trim()
}

/** The extension in small letters, when it is that of a picture. */
export function imageExtension(path: string): string | undefined {
  const found = extension.exec(cleanFilename(path).toLowerCase())?.[0]
  return found && imageExtensions.includes(found) ? found : undefined
}

export function imageExtensionOfType(contentType: string): string {
  const types = Object.entries(extensionsByContentType)
  return types.find(([type]) => contentType.toLowerCase().includes(type))?.[1] ?? '.png'
}

/** Puts the extension in place of the one that the name has. */
export const replaceExtension = (name: string, wanted: string): string =>
  name.replace(extension, '') + wanted
