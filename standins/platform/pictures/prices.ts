/*
 * Draws a table of prices as an SVG picture of 800 by 600. The name picks one of the fixed sheets,
 * whose title, hue and rows are laid out from top to bottom; a name without a sheet gives an empty
 * string.
 */
import { circle, svg } from './draw'

interface Sheet {
  title: string
  hue: string
  rows: [name: string, price: string][]
}

const sheets: Partial<Record<string, Sheet>> = {
  ranked: {
    title: '排位价目',
    hue: '#17586b',
    rows: [
      ['单排陪练', '30 钻石 / 局'],
      ['双排上分', '45 钻石 / 局'],
      ['三排车队', '60 钻石 / 局'],
      ['大师局复盘', '90 钻石 / 小时'],
      ['包夜（22 点后）', '260 钻石 / 晚'],
    ],
  },
  summit: {
    title: '巅峰赛价目',
    hue: '#4b3f8f',
    rows: [
      ['1500 分以下', '55 钻石 / 局'],
      ['1500 至 1800 分', '80 钻石 / 局'],
      ['1800 分以上', '120 钻石 / 局'],
    ],
  },
  team: {
    title: '车队价目',
    hue: '#7c3558',
    rows: [
      ['双人车队', '90 钻石 / 小时'],
      ['三人车队', '130 钻石 / 小时'],
      ['五人车队', '200 钻石 / 小时'],
    ],
  },
  lessons: {
    title: '教学价目',
    hue: '#2c6b4c',
    rows: [
      ['新手入门课', '40 钻石 / 小时'],
      ['英雄专精课', '75 钻石 / 小时'],
      ['录像复盘', '60 钻石 / 场'],
    ],
  },
  festival: {
    title: '节日加价说明',
    hue: '#8a5a1c',
    rows: [
      ['元旦（1 日至 3 日）', '加价 10%'],
      ['除夕至初三', '加价 30%'],
      ['其余节日', '不加价'],
    ],
  },
}

/** A sheet of prices as clubs draw them. */
export function price(name: string) {
  const sheet = sheets[name]
  if (!sheet) return ''
  const { title, hue, rows } = sheet
  // The words go into the markup as they are, so a sheet's texts must already be valid inside an
  // XML element.
  const text = (x: number, y: number, size: number, words: string, rest = '') =>
    `<text x="${x}" y="${y}" font-size="${size}" fill="#fff" ${rest}>${words}</text>`
  // Rows are 76 apart and 62 high: the fifth starts at 188 + 4 * 76 = 492 and ends at 554, while a
  // sixth would end at 630, below the picture.
  return svg(
    800,
    600,
    '<style>text{font-family:system-ui,"Noto Sans CJK SC",sans-serif}</style>',
    `<rect width="800" height="600" fill="${hue}"/>`,
    circle(660, 70, 190, 'fill="#fff" opacity=".09"'),
    circle(660, 70, 52, 'fill="#ffe9b8"'),
    text(56, 108, 50, title, 'font-weight="700"'),
    text(58, 150, 22, '云屿电竞 · 全员语音在线', 'opacity=".8"'),
    ...rows.flatMap(([service, cost], index) => [
      `<rect x="56" y="${188 + index * 76}" width="688" height="62" rx="14" fill="#fff" opacity=".13"/>`,
      text(84, 229 + index * 76, 27, service),
      text(716, 229 + index * 76, 27, cost, 'text-anchor="end" font-weight="600"'),
    ]),
  )
}
