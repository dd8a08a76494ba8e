const popoverSize = { width: 300, height: 320 }
const gap = 8

interface Size {
  width: number
  height: number
}

/**
 * Below the logo's corner, so that the tabs beside the logo stay free; to its left where the window
 * ends, and always inside the window.
 */
export function popoverPosition(
  logo: Pick<DOMRect, 'bottom' | 'left' | 'right'>,
  window: Size,
): { top: number; left: number } {
  const besideLogo = logo.right + gap
  const lastLeft = window.width - popoverSize.width - gap
  const lastTop = window.height - popoverSize.height - gap
  return {
    top: Math.max(gap, Math.min(logo.bottom, lastTop)),
    left: besideLogo > lastLeft ? Math.max(gap, logo.left - popoverSize.width - gap) : besideLogo,
  }
}
