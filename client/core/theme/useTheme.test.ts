// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'

const system = Object.assign(new EventTarget(), { matches: false })

function setSystemDark(dark: boolean) {
  system.matches = dark
  system.dispatchEvent(new Event('change'))
}

async function openPage() {
  const bridge = installFakeAppBridge()
  vi.resetModules()
  return { bridge, ...(await import('./useTheme')) }
}

const shown = () => {
  const { classList, dataset, style } = document.documentElement
  return [classList.contains('dark'), dataset.theme, dataset.resolvedTheme, style.colorScheme]
}

beforeEach(() => {
  vi.stubGlobal('matchMedia', () => system)
  system.matches = false
})

test('the page follows the system until the user chooses', async () => {
  const { useTheme, bridge } = await openPage()
  const { setTheme } = useTheme()
  expect(shown()).toEqual([false, 'system', 'light', 'light'])
  setSystemDark(true)
  expect(shown()).toEqual([true, 'system', 'dark', 'dark'])
  setTheme('light')
  expect(shown()).toEqual([false, 'light', 'light', 'light'])
  expect(bridge.machine.patch).toHaveBeenCalledWith({ theme: 'light' })
})

test('a stored theme shows before anything asked for the theme', async () => {
  system.matches = true
  const { applyStoredTheme } = await openPage()
  applyStoredTheme('system')
  expect(shown()).toEqual([true, 'system', 'dark', 'dark'])
  applyStoredTheme('light')
  for (const unknown of [undefined, 'blue', null]) applyStoredTheme(unknown)
  expect(shown()).toEqual([false, 'light', 'light', 'light'])
})

test('a choice made in another window shows here too', async () => {
  const { useTheme, bridge } = await openPage()
  useTheme()
  bridge.emit('machine', 'onChanged', { theme: 'dark' })
  expect(shown()).toEqual([true, 'dark', 'dark', 'dark'])
})

test('toggling leaves the dark look of the system for the light theme', async () => {
  system.matches = true
  const { useTheme } = await openPage()
  const { toggleTheme, theme } = useTheme()
  toggleTheme()
  expect(theme.value).toBe('light')
  toggleTheme()
  expect(theme.value).toBe('dark')
})
