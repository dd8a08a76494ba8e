import { readFileSync } from 'node:fs'
import { extname } from 'node:path'
import { expect, test } from 'vitest'
import { resolveThemeImage, themeImages } from './themeImages'

const names = {
  common: `auth-bg.jpg default-avatar.png default-cover.png feed.png feed_461x115.png
    feed_461x115@2x.png icon-charm.png icon-diamond-2.png icon-diamond.png icon-invitation-code.png
    icon-invitation.png icon-recharge.png invite-code-bg.png invite-friends-bg.png line.png
    logo-test.png logo.png order.png qiang.svg top-1.png top-2.png top-3.png`,
  dark: `icon-group-messages-off.png icon-group-messages.png icon-help-agreement.png
    icon-help-auth.png icon-help-other.png icon-help-privacy-policy.png icon-help-question.png
    icon-help-report.png icon-help-rule.png icon-help-settlein.png icon-help-top-up.png
    icon-messages-off.png icon-messages.png icon-notices.png icon-operating-manual.png`,
  dice: 'dice_1.png dice_2.png dice_3.png dice_4.png dice_5.png dice_6.png',
  frame: 'circle-wrap.png server-blue.webp server-blue_static.webp',
  rps: 'rps_paper.png rps_rock.png rps_scissors.png',
}
const keys = Object.entries(names).flatMap(([folder, files]) =>
  files.split(/\s+/).map((file) => `./images/${folder}/${file}`),
)

test('the set is complete and holds nothing else', () => {
  expect(keys).toHaveLength(49)
  expect(Object.keys(themeImages).toSorted()).toEqual(keys.toSorted())
})

const signatures: Record<string, RegExp> = {
  '.png': /^\x89PNG\r\n/,
  '.jpg': /^\xff\xd8\xff/,
  '.webp': /^RIFF.{4}WEBP/s,
  '.svg': /^<svg /,
}
test.each(keys)('%s is what its name says', (key) => {
  const file = readFileSync(new URL(`../../resources/${key}`, import.meta.url), 'latin1')
  expect(file.slice(0, 12)).toMatch(signatures[extname(key)] as RegExp)
  expect(file.includes('ANIM')).toBe(key.endsWith('/server-blue.webp'))
})

test.each([
  ['icon-help-rule.png', undefined, './images/dark/icon-help-rule.png'],
  ['icon-help-rule.png', 'light', './images/dark/icon-help-rule.png'],
  ['common/logo.png', 'light', './images/common/logo.png'],
  ['dark/icon-notices.png', 'light', './images/dark/icon-notices.png'],
  ['light/icon-notices.png', undefined, './images/dark/icon-notices.png'],
] as const)('%s with theme %s is %s', (name, theme, key) => {
  expect(resolveThemeImage(name, { theme })).toBe(themeImages[key])
})

test.each([
  ['', ''],
  ['https://cdn.example/a.png', 'https://cdn.example/a.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['HTTP://cdn.example/a.png', ''],
  ['dice/dice_1.png', ''],
  ['unknown.png', ''],
])('%o gives %o', (name, address) => expect(resolveThemeImage(name)).toBe(address))
