import { circle, glow, gradient, path, svg } from './draw'

/** Leads to ordering by oneself, and floats over the pages of clubs. */
export const selfOrderLauncher = () =>
  svg(
    200,
    52,
    gradient('night', '#1d7286', '#123b52'),
    glow('moonlight', '#ffe9b8', 0.55),
    '<filter id="shadow"><feGaussianBlur stdDeviation="3"/></filter>',
    '<clipPath id="edge"><rect x="6" y="5" width="188" height="40" rx="20"/></clipPath>',
    '<rect x="10" y="10" width="180" height="37" rx="18" opacity=".35" filter="url(#shadow)"/>',
    '<g clip-path="url(#edge)">',
    '<rect width="200" height="52" fill="url(#night)"/>',
    circle(32, 23, 38, 'fill="url(#moonlight)"'),
    circle(32, 23, 10, 'fill="#ffe9b8"'),
    path('M0 37q25-8 50-2t50-1 50 2 50-3v16H0z', 'fill="#fff" opacity=".1"'),
    '</g>',
    '<text x="56" y="31" font-size="17" font-weight="700" fill="#fff" font-family="system-ui,\'Noto Sans CJK SC\',sans-serif">自助下单</text>',
    path(
      'M166 18l7 7-7 7',
      'fill="none" stroke="#fff" stroke-width="2.500" stroke-linecap="round"',
    ),
  )
