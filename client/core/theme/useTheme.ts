import { computed, readonly, ref, watch } from 'vue'
import { type ThemeMode, themeModes } from '@/shared/settings/themeMode'
import { getAppBridge } from '../bridge/appBridge'

const theme = ref<ThemeMode>('system')
const systemTheme = ref<'light' | 'dark'>('light')
const isReady = ref(false)

const resolvedTheme = computed(() => (theme.value === 'system' ? systemTheme.value : theme.value))
const isDark = computed(() => resolvedTheme.value === 'dark')

/** The look of this page; every window of the machine shows the same. */
export function useTheme() {
  installTheme()
  return {
    /** What the user chose. */
    theme: readonly(theme),
    systemTheme: readonly(systemTheme),
    /** What the page shows. */
    resolvedTheme,
    isDark,
    isReady: readonly(isReady),
    setTheme,
    toggleTheme,
  }
}

/** Takes the `theme` of the machine settings; whatever is no theme changes nothing. */
export function applyStoredTheme(stored: unknown): void {
  const mode = themeModes.find((known) => known === stored)
  if (!mode) return
  theme.value = mode
  installTheme()
}

function installTheme(): void {
  if (isReady.value || typeof document === 'undefined') return
  const dark = matchMedia('(prefers-color-scheme: dark)')
  const followSystem = () => {
    systemTheme.value = dark.matches ? 'dark' : 'light'
  }
  followSystem()
  dark.addEventListener('change', followSystem)
  getAppBridge()?.machine?.onChanged((settings) => applyStoredTheme(settings.theme))
  watch([theme, resolvedTheme], showTheme, { immediate: true, flush: 'sync' })
  isReady.value = true
}

/** Style sheets read these marks of the root element. */
function showTheme(): void {
  const root = document.documentElement
  root.classList.toggle('dark', isDark.value)
  root.dataset.theme = theme.value
  root.dataset.resolvedTheme = resolvedTheme.value
  root.style.colorScheme = resolvedTheme.value
}

function setTheme(mode: ThemeMode): void {
  applyStoredTheme(mode)
  // Not stored, the theme still holds in this page.
  getAppBridge()
    ?.machine.patch({ theme: mode })
    .catch(() => undefined)
}

const toggleTheme = () => setTheme(isDark.value ? 'light' : 'dark')
