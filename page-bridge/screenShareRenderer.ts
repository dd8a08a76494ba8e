import { Canvas2dRenderer, Canvas3dRenderer, VideoRenderer } from 'trtc-renderers'
import { pixelFormat } from '@/shared/trtc/framePort'

function hasWebGl(): boolean {
  const canvas = document.createElement('canvas')
  return Boolean(canvas.getContext('webgl') ?? canvas.getContext('experimental-webgl'))
}

const hasVideoTracks = () => 'VideoFrame' in window && 'MediaStreamTrackGenerator' in window

/** The fastest first. */
const choices = [
  { rendererName: 'VideoRenderer', Renderer: VideoRenderer, isOffered: hasVideoTracks },
  { rendererName: 'Canvas3dRenderer', Renderer: Canvas3dRenderer, isOffered: hasWebGl },
]

/** Draws into the element as fast as this page can. */
export function createScreenShareRenderer(element: HTMLElement) {
  for (const { rendererName, Renderer, isOffered } of choices) {
    if (!isOffered()) continue
    try {
      return { renderer: new Renderer(pixelFormat, element), rendererName }
    } catch {
      // The next one may work.
    }
  }
  return {
    renderer: new Canvas2dRenderer(pixelFormat, element),
    rendererName: 'Canvas2dRenderer',
  }
}

export type ScreenShareRenderer = ReturnType<typeof createScreenShareRenderer>
