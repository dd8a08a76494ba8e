/*
 * Gathers the sticker pictures when the module loads, and turns stickers into texts and back.
 * Reading a token and drawing a random one both go by the keys of `results`, so a value counts
 * just when it is listed there.
 */
import type { StickerKind } from '../model/chatTypes'

/**
 * Loaded eagerly, for `stickerAssets` is built at once and can't wait for addresses.
 */
const pictures = import.meta.glob<string>(
  ['@/resources/images/{dice,rps}/*', '@/resources/stickers/*'],
  { eager: true, import: 'default', query: '?url' },
)
/** Their paths begin otherwise in tests than in the client. */
const byFile = new Map(
  Object.entries(pictures).map(([path, url]) => [path.replace(/.*\//, ''), url]),
)

/**
 * "dice" and "6" lead to "dice_6.png". A missing file gives an empty address and no error.
 */
function stickerOf(kind: StickerKind, label: string, values: string[], iconValue: string) {
  const picture = (file: string) => byFile.get(file) ?? ''
  const result = (value: string) => picture(`${kind}_${value}.png`)
  return {
    label,
    icon: result(iconValue),
    /** Shown before the result. */
    rolling: picture(`${kind}_loop.gif`),
    results: Object.fromEntries(values.map((value) => [value, result(value)])),
  }
}

/** In the order in which they are offered. */
export const stickerAssets = {
  dice: stickerOf('dice', '骰子', ['1', '2', '3', '4', '5', '6'], '6'),
  rps: stickerOf('rps', '猜拳', ['rock', 'paper', 'scissors'], 'rock'),
}

export interface Sticker {
  kind: StickerKind
  value: string
}

/** Stickers travel as texts such as "[dice-6]". */
export const stickerTokenOf = (kind: StickerKind, value: string): string => `[${kind}-${value}]`

export function parseStickerToken(text: string): Sticker | undefined {
  // Without a match the list is empty: `kind` is undefined and `value` is ''.
  const [, kind, value = ''] = /^\[(dice|rps)-(\w+)\]$/.exec(text.trim()) ?? []
  const known = kind === 'dice' || kind === 'rps' ? kind : undefined
  // `hasOwn` refuses inherited names: "[dice-constructor]" fits the pattern too.
  return known && Object.hasOwn(stickerAssets[known].results, value)
    ? { kind: known, value }
    : undefined
}

export function randomStickerToken(kind: StickerKind): string {
  const values = Object.keys(stickerAssets[kind].results)
  // The random number stays below 1: of six values, 0.99 gives place 5, the last.
  return stickerTokenOf(kind, values[Math.floor(Math.random() * values.length)] ?? '')
}
