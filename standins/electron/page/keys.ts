import type { KeyPress } from '../road/wire'
import { ask, hasDisplay, tell } from './socket'

const describe = (event: KeyboardEvent): KeyPress => ({
  type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
  key: event.key,
  code: event.code,
  control: event.ctrlKey,
  shift: event.shiftKey,
  alt: event.altKey,
  meta: event.metaKey,
  isAutoRepeat: event.repeat,
})

const isFunctionKey = ({ key }: KeyboardEvent) => /^F\d+$/.test(key)

/** Typing must not wait for the desktop process, which only ever holds back shortcuts. */
const mayBeHeldBack = (event: KeyboardEvent) =>
  event.ctrlKey || event.altKey || event.metaKey || isFunctionKey(event)

function onKey(event: KeyboardEvent): void {
  const key = describe(event)
  if (!mayBeHeldBack(event)) {
    tell({ kind: 'key', key })
  } else if (ask<boolean>({ kind: 'key', key })) {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
}

/** Reload, print, search, zoom and the like belong to the browser, which the client is not. */
function holdBrowserCommands(event: KeyboardEvent): void {
  const isCommand = (event.ctrlKey || event.metaKey) && /^[dfghjlnoprstuw0=+-]$/i.test(event.key)
  if (isCommand || isFunctionKey(event)) event.preventDefault()
}

addEventListener('keydown', onKey, { capture: true })
addEventListener('keyup', onKey, { capture: true })
if (hasDisplay) addEventListener('keydown', holdBrowserCommands)
