import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import {
  createDefaultToolboxConfig,
  type ToolboxConfigPatch,
  type ToolboxDirKind,
  type ToolboxSnapshot,
} from '@/shared/settings/toolboxConfig'
import { getAppBridge, toPlain } from '../bridge/appBridge'
import { createLogger, failureWarner } from '../log/logger'

const warn = failureWarner(createLogger('工具箱'))

/** Folders and screenshot shortcuts of this machine. */
export const useToolboxConfig = defineStore('toolboxConfig', () => {
  const snapshot = shallowRef<ToolboxSnapshot>({
    config: createDefaultToolboxConfig(),
    effectiveDirs: { screenRecordDir: '', voiceRecordDir: '', screenshotDir: '' },
  })
  const hydrated = ref(false)
  let subscribed = false

  function show(current: ToolboxSnapshot): void {
    snapshot.value = current
    hydrated.value = true
  }

  async function hydrate(): Promise<void> {
    try {
      snapshot.value = (await getAppBridge()?.toolbox.get()) ?? snapshot.value
    } catch (failure) {
      warn('工具箱配置读取失败')(failure)
    }
    hydrated.value = true
  }

  function ensureSubscription(): void {
    if (subscribed) return
    subscribed = true
    getAppBridge()?.toolbox.onChanged(show)
  }

  /** Answers why a screenshot shortcut could not be registered; null when nothing is saved. */
  async function patch(changes: ToolboxConfigPatch) {
    try {
      const answer = await getAppBridge()?.toolbox.patch(toPlain(changes))
      if (answer) show(answer.snapshot)
      return answer ?? null
    } catch (failure) {
      warn('工具箱配置保存失败')(failure)
      return null
    }
  }

  async function pickDirectory(kind: ToolboxDirKind): Promise<void> {
    try {
      const answer = await getAppBridge()?.toolbox.pickDirectory({ kind })
      if (answer && !answer.canceled) show(answer.snapshot)
    } catch (failure) {
      warn('工具箱目录选择失败')(failure)
    }
  }

  return { snapshot, hydrated, hydrate, ensureSubscription, patch, pickDirectory }
})
