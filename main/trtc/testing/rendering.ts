import { frameBytes } from '@/shared/trtc/framePort'
import {
  type RenderPipelineHost,
  ScreenShareRenderPipeline,
} from '../render/ScreenShareRenderPipeline'
import type { RenderCallback, SdkInstance, VideoBufferBinding } from '../sdk/contract'
import type { fakeSdk } from './fakeSdk'

type FakeSdk = ReturnType<typeof fakeSdk>

/** Shows pages the streams of one instance; every view is allowed. */
export const pipelineOf = ({ instance }: FakeSdk, host: Partial<RenderPipelineHost> = {}) =>
  new ScreenShareRenderPipeline({
    ensureRenderCloud: () => instance,
    getCloud: () => instance,
    selfUserId: () => 't_1',
    validateAttach: () => {},
    isPrimaryRemoteView: () => true,
    onRenderStats: () => {},
    ...host,
  })

interface FakeFrame {
  width?: number
  height?: number
  /** Every byte of the picture. */
  shade?: number
  userId?: string
  streamType?: number
  bufferId?: number
}

/** Renders as the SDK does: into the buffer bound last, or not at all when it's too small. */
export function renderFrame(sdk: FakeSdk, frame: FakeFrame = {}): void {
  const { width = 640, height = 360, shade = 1, streamType = 2 } = frame
  const lastCall = (...operations: (keyof SdkInstance)[]) =>
    sdk.calls.findLast(([name]) => operations.includes(name as keyof SdkInstance))?.slice(1) ?? []
  const binding = lastCall('setRemoteVideoBuffer', 'setLocalVideoBuffer') as VideoBufferBinding
  const [owner, bytes, , , , , boundId] = binding
  const callback = lastCall('addRemoteRenderCallback', 'addLocalRenderCallback').at(-1)
  const { userId = owner, bufferId = boundId } = frame
  const size = frameBytes(width, height)
  const fits = size <= bytes.length
  if (fits) bytes.fill(shade, 0, size)
  const args = [userId, streamType, width, height, 7, 1, fits, bufferId]
  ;(callback as RenderCallback)(args)
}
