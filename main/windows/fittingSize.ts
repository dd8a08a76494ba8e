import type { Display, Size } from 'electron'

/** As much of the size as every one of the displays has room for, or the title bar is out of reach. */
export const fittingSize = ({ width, height }: Size, displays: Display[]): Size => ({
  width: Math.min(width, ...displays.map(({ workArea }) => workArea.width)),
  height: Math.min(height, ...displays.map(({ workArea }) => workArea.height)),
})
