import { describe, expect, test } from 'vitest'
import { mapCatalogItem } from './records'
import {
  catalogItemPreviewUrls,
  compactAvatarFrameUrls,
  pickChatBubbleImage,
  pickSvgaUrl,
  resolveAvatarFrame,
  resolveChatBubbleAsset,
  withCompactAvatarFrame,
} from './resolve'

const png = 'https://x/a.PNG?v=1'
const svga = 'https://x/a.svga#1'

test.each([
  [
    { preview_url: ' ', icon_url: png },
    { staticUrl: png, hasConfiguredAsset: true },
  ],
  [{ package_url: png }, { staticUrl: png, hasConfiguredAsset: true }],
  [{ package_url: svga }, { hasConfiguredAsset: true }],
  [{ package_url: 'https://x/a.zip?p=b.png' }, { hasConfiguredAsset: true }],
  [{ preview_anim_url: png }, { animatedUrl: png, hasConfiguredAsset: true }],
  [{}, { hasConfiguredAsset: false }],
])('%o previews as %o', (item, urls) =>
  expect(catalogItemPreviewUrls(mapCatalogItem(item))).toStrictEqual(urls),
)

test.each([
  [{ package_url: 'https://x/a.zip', preview_url: svga }, svga],
  [{ package_url: 'https://x/a.pag', preview_anim_url: 'https://x/a' }, 'https://x/a'],
  [{ package_url: 'https://x/a.json?b=c.svga', preview_url: png }, undefined],
])('the effect of %o is %o', (item, url) => expect(pickSvgaUrl(mapCatalogItem(item))).toBe(url))

describe('a frame', () => {
  const frame = mapCatalogItem({ catalog_id: 'f', preview_url: png, preview_anim_url: svga })
  const found = { catalogId: 'f', staticUrl: png, animatedUrl: svga }

  test.each([
    [
      { avatarFrameStatic: 'own', avatarFrameId: 'f' },
      { catalogId: 'f', staticUrl: 'own' },
    ],
    [{ avatarFrameStatic: ' ', appearance: { avatar_frame_id: ' f ' } }, found],
    [{ avatarFrameId: null, appearance: { avatar_frame_id: 7, avatarFrameId: 'f' } }, found],
    [{ appearance: { avatarFrameAnimated: 'own' } }, { animatedUrl: 'own' }],
    [{ avatarFrameId: 'gone' }, { catalogId: 'gone' }],
    [{ appearance: ['f'] }, {}],
  ])('of %o is %o, whichever way the catalogue comes', (member, asset) => {
    expect(resolveAvatarFrame(member, [frame])).toStrictEqual(asset)
    expect(resolveAvatarFrame(member, new Map([['f', frame]]))).toStrictEqual(asset)
  })

  test('wipes nothing where it says nothing', () => {
    const blank = { avatarFrameStatic: ' a ', avatarFrameAnimated: ' ' }
    expect(compactAvatarFrameUrls(blank)).toStrictEqual({ avatarFrameStatic: 'a' })
    const member = { name: 'x', ...blank }
    expect(withCompactAvatarFrame(member)).toStrictEqual({ ...member, avatarFrameStatic: 'a' })
  })
})

test('a bubble has a picture for each side, or one for both', () => {
  const bubble = (catalog_id: string, package_assets?: object) =>
    mapCatalogItem({ catalog_id, package_assets })
  const catalog = [
    bubble('two', { left: 'l', right: 'r', text_color: 'white' }),
    bubble('one', { left: ' ', right: 'r' }),
    bubble('none'),
  ]
  const sides = (id: string) => {
    const asset = resolveChatBubbleAsset(id, catalog)
    const own = { self: true, alignBySender: true }
    return [own, { ...own, alignBySender: false }].map((how) => pickChatBubbleImage(asset, how))
  }
  expect(sides('two')).toEqual(['r', 'l'])
  expect(sides('one')).toEqual(['r', 'r'])
  expect(sides('none')).toEqual([undefined, undefined])

  expect(resolveChatBubbleAsset('two', catalog)).toMatchObject({ textColor: '#FFFFFF' })
  expect(resolveChatBubbleAsset('gone', catalog)).toEqual({ catalogId: 'gone', hasAsset: false })
  expect(resolveChatBubbleAsset(' ', catalog)).toEqual({ hasAsset: false })
})
