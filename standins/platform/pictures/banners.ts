/*
 * Draws the wide banners and the small shortcut tiles, both from fixed tables of words and
 * colours. The address only selects an entry, and an unknown name returns an empty string, which
 * the caller answers with a 404. A banner lays its words over a landscape from the shared set,
 * while a tile builds its own hills and puts a large sign on them.
 */
import { land, skyline, stars } from '@/scripts/pictures/scenery.mjs'
import { circle, diceOf, glow, gradient, path, svg } from './draw'
import { shade } from './emblems'
import { glyphs } from './glyphs'
import { landscapes } from './landscapes'

/**
 * The words go into the markup as they are, so entries in the tables must not contain a bare "&"
 * or "<". Unlike the lines of write, this text needs a font wherever the SVG is rendered.
 */
const text = (x: number, y: number, size: number, words: string, rest = '') =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="#fff" ${rest}>${words}</text>`
const lettering = '<style>text{font-family:system-ui,"Noto Sans CJK SC",sans-serif}</style>'

const banners: Partial<Record<string, [title: string, line: string, dark: string]>> = {
  'aurora-cup': ['冰湖杯 · 冬季选拔赛', '组队报名，和你的车队一起上岸', '#07122b'],
  'city-radio': ['深夜电台 · 陪伴周', '有人唱歌，有人念信，有人陪你到天亮', '#0d1238'],
  'clouds-gift': ['新朋友见面礼', '首单立减，先试音再下单', '#b0455c'],
  'neon-season': ['霓虹枪线 · 赛季冲刺', '精英教练一对一，三天一个新段位', '#12082e'],
}

/** The wide pictures at the top of the home page: words beside the middle of a landscape. */
export function banner(name: string) {
  const [title = '', line = '', dark = ''] = banners[name] ?? []
  // The first word of the name picks the landscape, "aurora-cup" giving aurora, so a new banner
  // needs a name that starts with one. The whole name seeds the dice.
  const draw = landscapes[name.split('-')[0] ?? '']
  if (!title || !draw) return ''
  // The inner viewBox shows 2290 of the 3200 units drawn, scaled by about 0.61. The landscape's
  // middle, 1600, thus lands near 978, right of the words, and the dark fade over the left 800
  // keeps them readable.
  return svg(
    1400,
    200,
    lettering,
    `<svg viewBox="0 80 2290 327">${draw({ width: 3200, dice: diceOf(name) }).join('')}</svg>`,
    `<linearGradient id="shade"><stop stop-color="${dark}" stop-opacity=".85"/><stop offset="1" stop-color="${dark}" stop-opacity="0"/></linearGradient>`,
    '<rect width="800" height="200" fill="url(#shade)"/>',
    text(84, 100, 40, title, 'font-weight="700" letter-spacing="1.500"'),
    text(86, 137, 19, line, 'opacity=".9"'),
  )
}

interface Tile {
  title: string
  line: string
  sign: string
  /** Of the ground, and of the thing that stands on it. */
  colours: [ground: string, light: string, deep: string]
}

const tiles: Partial<Record<string, Tile>> = {
  rank: {
    title: '大神榜单',
    line: '本周谁最会带人',
    sign: 'crown',
    colours: ['#8c4468', '#ffe9a8', '#f0a02f'],
  },
  welcome: {
    title: '新人福利',
    line: '首单立减，先到先得',
    sign: 'gem',
    colours: ['#4a4596', '#b8f4ff', '#4d8df0'],
  },
  party: {
    title: '周末派对',
    line: '一起唱歌一起疯',
    sign: 'note',
    colours: ['#2d6d5b', '#ffd0dc', '#ff7e9c'],
  },
}

/** The home page's shortcuts: words, and a thing over evening hills. */
export function tile(name: string) {
  const found = tiles[name]
  if (!found) return ''
  const { title, line, sign, colours } = found
  const [ground, light, deep] = colours
  // The seeds are fixed numbers, so the tiles have the same hills and differ in colour only; the
  // second range is darker and painted over the first.
  const hills = (seed: number, base: number, height: number, fill: string) =>
    land(700, 175, skyline(seed, { base, height, length: 200, detail: 3 }), fill)
  const glyph = glyphs[sign] ?? ''
  // The sign's box of 48 becomes 120 at scale 2.5, which is why it turns about 60, 60. It is drawn
  // twice, first faint, black and 2 units lower as its shadow.
  return svg(
    700,
    175,
    lettering,
    gradient('ground', shade(ground, 0.45), ground),
    gradient('thing', light, deep, true),
    glow('halo', light, 0.55),
    '<rect width="700" height="175" fill="url(#ground)"/>',
    stars(title.length, 700, 110, 26),
    circle(585, 84, 170, 'fill="url(#halo)"'),
    hills(7, 186, 74, shade(ground, 0.25)),
    hills(4, 190, 50, shade(ground, 0.5)),
    `<g transform="translate(528 20) rotate(8 60 60) scale(2.500)">${path(glyph, 'opacity=".25" transform="translate(0 2)"')}${path(glyph, 'fill="url(#thing)" stroke="#fff" stroke-width="1.200" stroke-linejoin="round"')}</g>`,
    text(40, 84, 34, title, 'font-weight="700"'),
    text(41, 122, 25, line, 'opacity=".85"'),
  )
}
