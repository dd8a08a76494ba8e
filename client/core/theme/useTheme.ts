import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { type ThemeMode, themeModes } from '@/shared/settings/themeMode'
import { getAppBridge } from '../bridge/appBridge'

/** The look of this page; every window of the machine shows the same. */
export const useTheme = defineStore('theme', () => {
  /** What the user chose. */
  const theme = ref<ThemeMode>('system')
  const systemTheme = ref<'light' | 'dark'>('light')
  /** What the page shows. */
  const resolvedTheme = computed(() => (theme.value === 'system' ? systemTheme.value : theme.value))
  const isDark = computed(() => resolvedTheme.value === 'dark')

  function setTheme(mode: ThemeMode): void {
    theme.value = mode
    // Not stored, the theme still holds in this page.
    getAppBridge()
      ?.machine.patch({ theme: mode })
      .catch(() => undefined)
  }

  const toggleTheme = () => setTheme(isDark.value ? 'light' : 'dark')

  /** Style sheets read these marks of the root element. */
  function showTheme(): void {
    const root = document.documentElement
    root.classList.toggle('dark', isDark.value)
    root.dataset.theme = theme.value
    root.dataset.resolvedTheme = resolvedTheme.value
    root.style.colorScheme = resolvedTheme.value
  }

  /** Whether there is a page that can show it. */
  const isReady = typeof document !== 'undefined'
  if (isReady) {
    const dark = matchMedia('(prefers-color-scheme: dark)')
    const followSystem = () => {
      systemTheme.value = dark.matches ? 'dark' : 'light'
    }
    followSystem()
    dark.addEventListener('change', followSystem)
    getAppBridge()?.machine?.onChanged((settings) => applyStoredTheme(settings.theme))
    watch([theme, resolvedTheme], showTheme, { immediate: true, flush: 'sync' })
  }

  return { theme, systemTheme, resolvedTheme, isDark, isReady, setTheme, toggleTheme }
})

/** Takes the `theme` of the machine settings; whatever is no theme changes nothing. */
export function applyStoredTheme(stored: unknown): void {
  const mode = themeModes.find((known) => known === stored)
  if (mode) useTheme().theme = mode
}
