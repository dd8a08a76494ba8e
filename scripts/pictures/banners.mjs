/*
 * Composes the wide pictures as SVG text: the title bar's three pills, the home page's headline
 * and the ribbon of a gift's announcement. Nothing is rasterised here; the two exported maps give
 * each file name its drawing and, where it differs from 1, the scale at which it is to be drawn. A
 * pill is put together by entry(), which sets the words from x = 37, so an object has to stay left
 * of that. Each picture is a document of its own, so gradient ids such as "pill" or "strip" need
 * to be unique only within one.
 */
import { diamond } from './objects.mjs'
import { land, moon, skyline, stars } from './scenery.mjs'
import { fade, line, svg, words } from './style.mjs'

/** The title bar's entries, 102 x 28: an object in a pill, and the words. */
const entry = ([high, low], object, text) => ({
  scale: 2,
  svg: svg(
    102,
    28,
    `<defs>${fade('pill', high, low)}</defs>
    <rect width="102" height="28" rx="14" fill="url(#pill)"/>
    <rect x=".5" y=".5" width="101" height="27" rx="13.5" fill="none" stroke="#fff" stroke-opacity=".16"/>
    ${object}
    ${words(37, 18.8, 13, text, 'letter-spacing=".6"')}`,
  ),
})

/**
 * Drawn straight in the pill's coordinates: the lid spans x 9 to 33 and the whole box y 7 to 25,
 * which leaves 4 units before the words. The ribbon is painted last to lie over box and lid. The
 * coral fill is named by id only, so the document round it must define it.
 */
const gift = `
  <rect x="11" y="11" width="20" height="14" rx="3" fill="url(#coral)"/>
  <rect x="9" y="7" width="24" height="6.5" rx="2.5" fill="#ffb3a3"/>
  <path fill="#ffe7a8" d="M18.5 7h5v18h-5z"/>
  ${line('M21 7c-3-5-8-5-8-2 0 2 4 2 8 2 4 0 8 0 8-2 0-3-5-3-8 2', 2.2, '#ffe7a8')}`
/**
 * The two arcs of radius 3 run against the outline's direction and so bite a notch into each short
 * side. The ticket covers x 8 to 34 and y 5 to 23, so turning about (21, 14) tilts it round its
 * own middle and keeps it in place.
 */
const ticket = `
  <g transform="rotate(-12 21 14)">
    <path fill="url(#gold)" d="M10 5h22a2 2 0 0 1 2 2v4a3 3 0 0 0 0 6v4a2 2 0 0 1-2 2H10a2 2 0 0 1-2-2v-4a3 3 0 0 0 0-6V7a2 2 0 0 1 2-2Z"/>
    ${line('M15 11h12M15 17h7', 2.4, '#a45a12')}
  </g>`

/**
 * At scale 2 each pill is stored as 204 x 56. The diamond is shared with the other objects and
 * made on a larger grid: it is shrunk first and moved afterwards, so its origin lands at (7, .5)
 * and about 51 of its units fit before the words.
 */
export const entries = {
  'common/icon-invitation.png': entry(['#8a4a5e', '#5b2c42'], gift, '邀请好友'),
  'common/icon-invitation-code.png': entry(['#5d55a8', '#37316f'], ticket, '填邀请码'),
  'common/icon-recharge.png': entry(
    ['#23788a', '#124552'],
    `<g transform="translate(7 .5) scale(.58)">${diamond}</g>`,
    '钻石充值',
  ),
}

/** Behind the home page's headline, whose words stand on its left two thirds. */
const headline = svg(
  461,
  115,
  `<defs>
    <linearGradient id="dusk" x2="1" y2=".25">
      <stop stop-color="#103b4a"/><stop offset=".55" stop-color="#1c6475"/><stop offset="1" stop-color="#3ba3b3"/>
    </linearGradient>
    ${fade('horn', '#a6f2fa', '#178ba2')}
  </defs>
  <rect width="461" height="115" fill="url(#dusk)"/>
  ${stars(3, 461, 70, 26)}
  ${moon(398, 46, 26)}
  ${land(461, 115, skyline(12, { base: 118, height: 46, length: 120, detail: 4 }), '#1d6b7b')}
  ${land(461, 115, skyline(5, { base: 122, height: 30, length: 150, detail: 3 }), '#114654')}
  <g transform="translate(386 62) rotate(-16)">
    <path fill="#e0982f" d="M-12 10h12l5 22c.6 3-1 5-4 5h-5c-2.5 0-4-1.3-4.5-3.5Z"/>
    <path fill="url(#horn)" d="M-22-11H2L34-29c3-1.6 6 .3 6 3.5v51c0 3.2-3 5.1-6 3.5L2 11h-24a7 7 0 0 1-7-7v-8a7 7 0 0 1 7-7Z"/>
    <path fill="#e9fdff" d="M34-29c3-1.6 6 .3 6 3.5v51c0 3.2-3 5.1-6 3.5Z"/>
    <path fill="url(#gold)" d="M-22-11H-8v22h-14a7 7 0 0 1-7-7v-8a7 7 0 0 1 7-7Z"/>
    ${line('M49-12a17 17 0 0 1 0 24', 4)}
  </g>`,
)

/** The strip behind a gift's announcement, 2010 : 376. Its ends fade into whatever plays below. */
const ribbon = svg(
  1005,
  188,
  `<defs>
    <linearGradient id="strip">
      <stop stop-color="#0d3c48" stop-opacity="0"/>
      <stop offset=".1" stop-color="#0d3c48" stop-opacity=".4"/>
      <stop offset=".24" stop-color="#0d3c48" stop-opacity=".94"/>
      <stop offset=".5" stop-color="#1d5d68"/>
      <stop offset=".76" stop-color="#0d3c48" stop-opacity=".94"/>
      <stop offset=".9" stop-color="#0d3c48" stop-opacity=".4"/>
      <stop offset="1" stop-color="#0d3c48" stop-opacity="0"/>
    </linearGradient>
    <linearGradient id="thread">
      <stop stop-color="#ffdf85" stop-opacity="0"/>
      <stop offset=".3" stop-color="#ffdf85"/>
      <stop offset=".5" stop-color="#fff6d6"/>
      <stop offset=".7" stop-color="#ffdf85"/>
      <stop offset="1" stop-color="#ffdf85" stop-opacity="0"/>
    </linearGradient>
    <radialGradient id="shine">
      <stop stop-color="#ffe7a8" stop-opacity=".55"/>
      <stop offset="1" stop-color="#ffe7a8" stop-opacity="0"/>
    </radialGradient>
  </defs>
  <rect y="38" width="1005" height="112" fill="url(#strip)"/>
  <ellipse cx="502" cy="38" rx="260" ry="34" fill="url(#shine)"/>
  <rect x="60" y="36" width="885" height="4" fill="url(#thread)"/>
  <rect x="60" y="148" width="885" height="4" fill="url(#thread)"/>
  <g transform="translate(502.5 33) scale(.88)">
    <path fill="url(#gold)" d="M-6 0C-20-34-62-40-62-16-62 2-34 8-6 6Z"/>
    <path fill="url(#gold)" d="M6 0C20-34 62-40 62-16 62 2 34 8 6 6Z"/>
    <path fill="#b96818" opacity=".55" d="M-10-1C-22-18-44-24-44-14-44-4-26 1-10 1ZM10-1C22-18 44-24 44-14 44-4 26 1 10 1Z"/>
    <rect x="-12" y="-11" width="24" height="22" rx="8" fill="#fff0b8"/>
  </g>`,
)

/**
 * One headline serves three files: 1383 x 345 at scale 3, 461 x 115 without a scale, and 922 x 230
 * at 2. The ribbon is stored at 1005 x 188, half its nominal measure but of the same proportions.
 */
export const banners = {
  'common/feed.png': { scale: 3, svg: headline },
  'common/feed_461x115.png': { svg: headline },
  'common/feed_461x115@2x.png': { scale: 2, svg: headline },
  'common/line.png': { svg: ribbon },
}
