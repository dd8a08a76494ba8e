// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { mapCatalogItem } from '../appearance/records'
import ShopMediaPreview from './ShopMediaPreview.vue'

const source = mapCatalogItem({ preview_url: 'still', preview_anim_url: 'moving' })

test('a picture that is lost stays so until the item has another one', async () => {
  const preview = mount(ShopMediaPreview, { props: { source } })
  expect(preview.find('img').attributes('src')).toBe('still')
  await preview.setProps({ animated: true })
  await preview.find('img').trigger('error')
  await preview.setProps({ animated: false, source: { ...source } })
  expect(preview.text()).toBe('预览加载失败')

  await preview.setProps({ source: mapCatalogItem({ icon_url: 'icon' }) })
  expect(preview.find('img').attributes('src')).toBe('icon')
  await preview.setProps({ source: mapCatalogItem({ package_url: 'effect.svga' }) })
  expect(preview.text()).toBe('暂无预览')
})
