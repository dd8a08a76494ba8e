import type { CSSProperties } from 'vue'
import type { MainSurfaceOverride } from '@/client/core/dialogs/mainSurfaceOverride'

/** The picture that the visible page puts, blurred, behind the main surface. */
export const surfaceStyle = ({ bgImage, bgBlur = '48px' }: MainSurfaceOverride): CSSProperties => ({
  backgroundImage: bgImage.startsWith('url(') ? bgImage : `url(${JSON.stringify(bgImage)})`,
  filter: `blur(${String(bgBlur).endsWith('px') ? bgBlur : `${bgBlur}px`})`,
})
