import { tryOnScopeDispose } from '@vueuse/core'
import { computed, type MaybeRefOrGetter, ref, shallowRef, toValue } from 'vue'
import { getAppBridge, toPlain } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { singleFlight } from '@/client/core/session/singleFlight'
import type {
  ScreenShareCommandResult,
  ScreenShareSettings,
  ScreenShareStartRequest,
  ScreenShareState,
  ScreenShareUpdateRequest,
} from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import { applyShareState, fallbackNotice, isShareActive } from './applyShareState'
import { useSourcePicker } from './useSourcePicker'

interface ScreenShareOptions {
  canShare: MaybeRefOrGetter<boolean>
  /** What the user is told who may not. */
  notAllowedMessage?: string
  /** What the user is told while somebody else shares. */
  occupiedMessage?: string
  /** Others' shares are shown without being asked for. */
  autoViewRemote?: boolean
  /** Several may share at once. */
  allowStartWithRemoteOwner?: boolean
  /** The user stays in the room of their stopped share, to go on there. */
  stopKeepSubRoom?: boolean
  /** No share begins when it answers false. */
  beforeLocalStart?: (request: ScreenShareStartRequest) => Promise<boolean>
  /** When it fails, the share ends again. */
  afterLocalStarted?: (request: ScreenShareStartRequest) => Promise<void>
  /** Once for every own share: "capture_failed", or the reason given to `stopShare`. */
  afterLocalStopped?: (reason: string) => void
  /** A share that runs already when the screen opens is not shown by itself. */
  keepInitialViewClosed?: boolean
  keepLocalShareOnUnmount?: boolean
  /** Whoever starts a share tells of `lastStartError`. */
  deferStartErrorToast?: boolean
}

export const DEFAULT_SCREEN_SHARE_SETTINGS: ScreenShareSettings = {
  resolution: '1080p',
  fps: 30,
  captureMouse: true,
  captureChildWindow: true,
  systemAudio: true,
}

const ignore = () => undefined
const trtc = () => getAppBridge()?.trtc

/**
 * The one share that the realtime engine runs or shows, for the screen of a room. Failures are told
 * by toasts.
 */
export function useScreenShare({
  canShare,
  notAllowedMessage = '当前没有屏幕共享权限',
  occupiedMessage = '当前已有成员正在共享屏幕',
  autoViewRemote = true,
  allowStartWithRemoteOwner = false,
  ...options
}: ScreenShareOptions) {
  const state = shallowRef<ScreenShareState>(idleScreenShareState)
  const publisherTornDown = ref(false)
  const lastStartError = ref('')
  const startPending = ref(false)
  const settingsPending = ref(false)
  const stopPending = ref(false)
  const settingsOpen = ref(false)
  const settings = shallowRef(DEFAULT_SCREEN_SHARE_SETTINGS)
  const viewOpen = ref(false)

  const active = computed(() => isShareActive(state.value))
  const sharingLocally = computed(() => active.value && state.value.local)
  const isOccupied = computed(
    () => !allowStartWithRemoteOwner && state.value.ownerUserId !== null && !state.value.local,
  )
  const canStart = computed(() => toValue(canShare) && !startPending.value && !isOccupied.value)

  function refusal(): string {
    if (!toValue(canShare)) return notAllowedMessage
    return isOccupied.value ? occupiedMessage : ''
  }
  const picker = useSourcePicker(refusal)

  let hasState = false
  /** Why the own share is about to end, while that is known. */
  let stopReason = ''
  let awaitsQuality = false

  function apply(next: ScreenShareState, { isFirst = false } = {}): void {
    const change = applyShareState(state.value, next)
    hasState = true
    state.value = next
    if (next.local && next.settings) keepSettings(next.settings)
    // The first one tells of what was there before.
    if (!isFirst) tell(change)

    const opensView = next.local ? !(isFirst && options.keepInitialViewClosed) : autoViewRemote
    if (change.closesView) viewOpen.value = false
    else if (change.hasPicture && opensView) viewOpen.value = true
    if (change.isViewStale) trtc()?.detachScreenShareView()
    if (change.endsLocalShare) {
      settingsOpen.value = false
      publisherTornDown.value = true
      reportStop(change.hasFailed ? 'capture_failed' : 'user_stop')
    }
  }

  function tell({ hasFailed, confirmedQuality }: ReturnType<typeof applyShareState>): void {
    // A start tells its failure itself.
    if (hasFailed && !startPending.value) showToast(state.value.error ?? '', 'error')
    if (!confirmedQuality) return
    const notice = fallbackNotice(confirmedQuality)
    if (notice) showToast(notice, 'warning')
    else if (awaitsQuality) showToast('屏享设置已更新', 'success')
    awaitsQuality = false
  }

  /** An open settings dialog begins anew with every other object. */
  function keepSettings(next: ScreenShareSettings): void {
    const names = Object.keys(next) as (keyof ScreenShareSettings)[]
    if (names.some((name) => next[name] !== settings.value[name])) settings.value = next
  }

  function reportStop(likelyReason: string): void {
    const reason = stopReason || likelyReason
    stopReason = ''
    options.afterLocalStopped?.(reason)
  }

  /** Fails with what the user is told. */
  async function command(
    answering: Promise<ScreenShareCommandResult> | undefined,
    failed: string,
  ): Promise<void> {
    const answer = await answering
    if (answer) apply(answer.state)
    if (!answer?.success) throw new Error(answer?.error || failed)
  }

  async function startShare(request: ScreenShareStartRequest): Promise<void> {
    if (startPending.value) return
    const failed = '屏幕共享启动失败'
    startPending.value = true
    awaitsQuality = false
    lastStartError.value = ''
    try {
      // Others may have begun while the picker was open.
      const refused = refusal()
      if (refused) throw new Error(refused)
      if ((await options.beforeLocalStart?.(request)) === false) return
      await command(trtc()?.startScreenShare(toPlain(request)), failed)
      await options.afterLocalStarted?.(request).catch(undoStart)
      picker.pickerOpen.value = false
      showToast('正在启动屏幕共享…', 'success')
    } catch (failure) {
      lastStartError.value = getRequestErrorMessage(failure, failed)
      if (!options.deferStartErrorToast) showToast(lastStartError.value, 'error')
    } finally {
      startPending.value = false
    }
  }

  async function undoStart(failure: unknown): Promise<never> {
    stopReason = 'capture_failed'
    const answer = await trtc()?.stopScreenShare().catch(ignore)
    apply(answer?.state ?? idleScreenShareState)
    stopReason = ''
    throw failure
  }

  /** Answers whether the running share has taken the change. */
  async function update(request: ScreenShareUpdateRequest, failed: string): Promise<boolean> {
    const isOnAir = state.value.local && state.value.phase === 'sharing'
    if (!isOnAir || settingsPending.value) return false
    settingsPending.value = true
    try {
      await command(trtc()?.updateScreenShare(toPlain(request)), failed)
      return true
    } catch (failure) {
      awaitsQuality = false
      showToast(getRequestErrorMessage(failure, failed), 'error')
      return false
    } finally {
      settingsPending.value = false
    }
  }

  async function updateSettings(wanted: ScreenShareSettings): Promise<void> {
    awaitsQuality = true
    if (!(await update(wanted, '屏享设置更新失败'))) return
    settingsOpen.value = false
    showToast('屏享设置应用中，正在确认实际画质…', 'info')
  }

  async function switchSource(
    request: ScreenShareSettings & { sourceId: string },
  ): Promise<boolean> {
    const isSwitched = await update(request, '切换共享内容失败')
    if (isSwitched) picker.pickerOpen.value = false
    return isSwitched
  }

  const stopShare = singleFlight<[reason?: string], void>(async (reason = 'user_stop') => {
    const failed = '停止屏幕共享失败'
    stopPending.value = true
    stopReason = reason
    try {
      await command(trtc()?.stopScreenShare(options.stopKeepSubRoom), failed)
    } catch (failure) {
      // With its voice room a share may have ended before.
      if (sharingLocally.value) showToast(getRequestErrorMessage(failure, failed), 'error')
    }
    stopReason = ''
    stopPending.value = false
  })

  const stopListening = trtc()?.onScreenShareState((next) => apply(next))
  trtc()
    ?.getScreenShareState()
    .then((first) => {
      // One that was pushed meanwhile is newer.
      if (first && !hasState) apply(first, { isFirst: true })
    })
    .catch(ignore)

  tryOnScopeDispose(() => {
    stopListening?.()
    trtc()?.detachScreenShareView()
    if (options.keepLocalShareOnUnmount) return
    if (sharingLocally.value || startPending.value) trtc()?.stopScreenShare().catch(ignore)
    if (sharingLocally.value) reportStop('user_stop')
  })

  return {
    state,
    /** A share runs in the room. */
    active,
    sharingLocally,
    /** An own share has ended; whoever has dealt with that takes the mark away. */
    publisherTornDown,
    /** Why the last start failed; empty when it didn't. */
    lastStartError,
    canStart,
    ...picker,
    startPending,
    settingsPending,
    stopPending,
    settingsOpen,
    settings,
    /** The share is shown. */
    viewOpen,
    startShare,
    /** Shares something else, without a break. */
    switchSource,
    updateSettings,
    /** Resolves once the share has ended, whoever asked first. */
    stopShare,
    closeView(): void {
      viewOpen.value = false
      trtc()?.detachScreenShareView()
    },
    reopenView(): void {
      viewOpen.value = true
    },
  }
}
