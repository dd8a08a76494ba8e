const popoverSize = { width: 300, height: 320 }
const gap = 8

interface Size {
  width: number
  height: number
}

/** To the right of the logo, or to its left where the window ends, and always inside the window. */
export function popoverPosition(
  logo: Pick<DOMRect, 'top' | 'left' | 'right'>,
  window: Size,
): { top: number; left: number } {
  const besideLogo = logo.right + gap
  const lastLeft = window.width - popoverSize.width - gap
  const lastTop = window.height - popoverSize.height - gap
  return {
    top: Math.max(gap, Math.min(logo.top, lastTop)),
    left: besideLogo > lastLeft ? Math.max(gap, logo.left - popoverSize.width - gap) : besideLogo,
  }
}
