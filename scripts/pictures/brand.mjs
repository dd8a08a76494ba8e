/*
 * Builds the logo, the default avatar and the tray and app icons as SVG text, keyed by file name.
 * The logo is layered from a coloured tile and a mark that is shared by the normal and the test
 * variant. The app icons are cut from the finished logo by rewriting its viewBox, so a change to
 * the logo reaches them too, while the tray icon is a separate, simpler drawing.
 */
import { fade, svg } from './style.mjs'

/** The mark: a moon over clear water that listens. On a 120 grid, its tile 8 from each edge. */
const tile =
  'M44 8H76C101 8 112 19 112 44V76C112 101 101 112 76 112H44C19 112 8 101 8 76V44C8 19 19 8 44 8Z'

/**
 * The cushions lie at x 15 to 32 and 88 to 105, mirrored about the grid's middle, 60; move both or
 * neither.
 */
const headset = (fill) => `
  <path d="M24 70v-9a36 36 0 0 1 72 0v9" fill="none" stroke="${fill}" stroke-width="9" stroke-linecap="round"/>
  <rect x="15" y="57" width="17" height="31" rx="8.5" fill="${fill}"/>
  <rect x="88" y="57" width="17" height="31" rx="8.5" fill="${fill}"/>`

/**
 * The clip circle spans x 34 to 86 and y 40 to 92, just the moon's square. The water is drawn
 * wider than that and relies on the clip to trim it. Its gradient "clear" must be defined by the
 * document that takes the mark.
 */
const mark = `${headset('url(#white)')}
  <clipPath id="moonlit"><circle cx="60" cy="66" r="26"/></clipPath>
  <g clip-path="url(#moonlit)">
    <path fill="url(#moon)" d="M34 40h52v52H34z"/>
    <path fill="url(#clear)" d="M30 72c11-9 21-9 31-2s20 7 32-2v40H30Z"/>
  </g>`

/**
 * Takes the tile's two colours, then the water's. The ids are fixed because the shared mark refers
 * to them.
 */
const logo = ([high, low], water) =>
  svg(
    120,
    120,
    `<defs>
      ${fade('clear', water[0], water[1])}
      ${fade('night', high, low)}
    </defs>
    <path d="${tile}" fill="url(#night)"/>${mark}`,
  )

/**
 * The ground fills the whole square, so the stored picture has opaque corners.
 */
const portrait = svg(
  128,
  128,
  `<defs>${fade('dusk', '#56707c', '#2d424d')}
    ${fade('figure', '#dfe9ed', '#a9bcc5')}</defs>
  <path fill="url(#dusk)" d="M0 0h128v128H0z"/>
  <path fill="url(#figure)" d="M64 88c26 0 42 15 44 40H20c2-25 18-40 44-40Z"/>
  <circle cx="64" cy="54" r="24" fill="url(#figure)"/>
  <path d="M34.5 56v-2a29.5 29.5 0 0 1 59 0v2" fill="none" stroke="#7fd6e2" stroke-width="6"/>
  <rect x="28" y="45" width="13" height="24" rx="6.5" fill="#7fd6e2"/>
  <rect x="87" y="45" width="13" height="24" rx="6.5" fill="#7fd6e2"/>`,
)

export const brand = {
  'common/logo.png': { scale: 2, svg: logo(['#2a8a9c', '#0e3a47'], ['#62d4e3', '#2b9fb2']) },
  'common/logo-test.png': { scale: 2, svg: logo(['#7a66d8', '#2e2360'], ['#b3a1ff', '#7763dc']) },
  'common/default-avatar.png': { scale: 2, svg: portrait },
}

/** On macOS a menu bar takes only its shape. Drawn for 16 px; the system picks by its scale. */
const tray = `
  <svg xmlns="http://www.w3.org/2000/svg" width="16" height="16" viewBox="0 0 16 16">
    <path d="M2.5 9V7.5a5.5 5.5 0 0 1 11 0V9" fill="none" stroke="#1fa5ba" stroke-width="1.7"/>
    <rect x="1" y="8" width="3.5" height="6" rx="1.7" fill="#1fa5ba"/>
    <rect x="11.5" y="8" width="3.5" height="6" rx="1.7" fill="#1fa5ba"/>
    <circle cx="8" cy="9.25" r="2.75" fill="#f0a23a"/>
  </svg>`
/**
 * These scales give 16, 20, 24 and 32 pixels.
 */
export const trayIcons = {
  'tray-icon.png': { svg: tray },
  'tray-icon@1.25x.png': { svg: tray, scale: 1.25 },
  'tray-icon@1.5x.png': { svg: tray, scale: 1.5 },
  'tray-icon@2x.png': { svg: tray, scale: 2 },
}

/** Each system wants its own margin round the tile. */
const withMargin = (from, size) =>
  brand['common/logo.png'].svg.replace(
    'viewBox="0 0 120 120"',
    `viewBox="${from} ${from} ${size} ${size}"`,
  )
/**
 * The tile is 104 wide. A box of 108 leaves it 2 units on each side; one of 129.2 leaves 12.6, so
 * it fills about 80% of the macOS icon. The replacement depends on the exact viewBox text: if that
 * changes, the margins are silently lost. The PNG's scale reckons with the nominal 120, not with
 * 108.
 */
export const appIcons = {
  'app-icon.ico': { svg: withMargin(6, 108) },
  'app-icon.icns': { svg: withMargin(-4.6, 129.2) },
  'app-icon.png': { svg: withMargin(6, 108), scale: 512 / 120 },
}
