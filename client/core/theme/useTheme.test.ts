// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { applyStoredTheme, useTheme } from './useTheme'

const system = Object.assign(new EventTarget(), { matches: false })

function setSystemDark(dark: boolean) {
  system.matches = dark
  system.dispatchEvent(new Event('change'))
}

function openPage() {
  setActivePinia(createPinia())
  return installFakeAppBridge()
}

const shown = () => {
  const { classList, dataset, style } = document.documentElement
  return [classList.contains('dark'), dataset.theme, dataset.resolvedTheme, style.colorScheme]
}

beforeEach(() => {
  vi.stubGlobal('matchMedia', () => system)
  system.matches = false
})

test('the page follows the system until the user chooses', () => {
  const bridge = openPage()
  const { setTheme } = useTheme()
  expect(shown()).toEqual([false, 'system', 'light', 'light'])
  setSystemDark(true)
  expect(shown()).toEqual([true, 'system', 'dark', 'dark'])
  setTheme('light')
  expect(shown()).toEqual([false, 'light', 'light', 'light'])
  expect(bridge.machine.patch).toHaveBeenCalledWith({ theme: 'light' })
})

test('a stored theme shows before anything asked for the theme', () => {
  system.matches = true
  openPage()
  applyStoredTheme('system')
  expect(shown()).toEqual([true, 'system', 'dark', 'dark'])
  applyStoredTheme('light')
  for (const unknown of [undefined, 'blue', null]) applyStoredTheme(unknown)
  expect(shown()).toEqual([false, 'light', 'light', 'light'])
})

test('a choice made in another window shows here too', () => {
  const bridge = openPage()
  useTheme()
  bridge.emit('machine', 'onChanged', { theme: 'dark' })
  expect(shown()).toEqual([true, 'dark', 'dark', 'dark'])
})

test('toggling leaves the dark look of the system for the light theme', () => {
  system.matches = true
  openPage()
  const look = useTheme()
  look.toggleTheme()
  expect(look.theme).toBe('light')
  look.toggleTheme()
  expect(look.theme).toBe('dark')
})
