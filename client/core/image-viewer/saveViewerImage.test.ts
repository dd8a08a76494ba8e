import { afterEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { showToast } from '../http/toast'
import { safeImageFileName, saveViewerImage } from './saveViewerImage'

vi.mock('../http/toast')
afterEach(() => vi.clearAllMocks())

test.each([
  ['https://p/a/PHOTO.JPG?size=1', undefined, 'PHOTO.JPG'],
  ['https://p/a/photo', undefined, 'photo.png'],
  ['https://p/a/photo.php', undefined, 'photo.png'],
  ['https://p/a/b.webp', '晚安:*图', '晚安-图.webp'],
  ['pictures/a.gif', undefined, 'a.gif'],
])('%s, named %s, is saved as %s', (address, name, saved) =>
  expect(safeImageFileName(address, name)).toBe(saved),
)

test('an address without a name is saved under the time', () =>
  expect(safeImageFileName('https://p/')).toMatch(/^image-\d+\.png$/))

test.each([
  [{ success: true, filePath: '/a.png' }, [['图片已保存', 'success']]],
  [{ success: false, canceled: true }, []],
  [{ success: false, error: '磁盘已满' }, [['磁盘已满', 'error']]],
  [{ success: false, error: '' }, [['图片保存失败', 'error']]],
  [new Error('窗口已关闭'), [['窗口已关闭', 'error']]],
])('the answer %o is told as %o', async (answer, told) => {
  const saveRemoteImage = async () => {
    if (answer instanceof Error) throw answer
    return answer as { success: true; filePath: string }
  }
  installFakeAppBridge({ app: { saveRemoteImage } })
  await saveViewerImage('https://p/a.png')
  expect(vi.mocked(showToast).mock.calls).toEqual(told)
})
