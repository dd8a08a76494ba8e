import { computed, type MaybeRefOrGetter, ref } from 'vue'
import { pending } from '@/client/core/pending'
import type {
  ScreenCaptureSource,
  ScreenShareSettings,
  ScreenShareStartRequest,
  ScreenShareState,
} from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'

interface ScreenShareOptions {
  canShare: MaybeRefOrGetter<boolean>
  /** What the user is told who may not. */
  notAllowedMessage?: string
}

const settings: ScreenShareSettings = {
  resolution: '1080p',
  fps: 30,
  captureMouse: true,
  captureChildWindow: true,
  systemAudio: true,
}

const no = computed(() => false)

/**
 * The one share that the realtime engine runs or shows, for the screen of a room. Failures are told
 * by toasts.
 */
export const useScreenShare = pending((_options: ScreenShareOptions) => ({
  state: ref<ScreenShareState>(idleScreenShareState),
  /** A share runs in the room. */
  active: no,
  sharingLocally: no,
  canStart: no,
  pickerOpen: ref(false),
  sources: ref<ScreenCaptureSource[]>([]),
  sourcesLoading: ref(false),
  startPending: ref(false),
  settingsPending: ref(false),
  stopPending: ref(false),
  settingsOpen: ref(false),
  settings: ref(settings),
  /** The share is shown. */
  viewOpen: ref(false),
  async openPicker(): Promise<void> {},
  async startShare(_request: ScreenShareStartRequest): Promise<void> {},
  async updateSettings(_settings: ScreenShareSettings): Promise<void> {},
  async stopShare(_reason = 'user_stop'): Promise<void> {},
  closeView(): void {},
  reopenView(): void {},
}))
