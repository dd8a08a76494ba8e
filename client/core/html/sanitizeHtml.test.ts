import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'

/** In a real browser, since other parsers read broken HTML in their own way. */
let gallery: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  gallery = await openGallery()
  await gallery.show('overlays')
})
afterAll(() => gallery.close())

const clean = (html: string) =>
  gallery.page.evaluate<string>(
    `import('/core/html/sanitizeHtml.js').then((it) => it.sanitizeHtml(${JSON.stringify(html)}))`,
  )

test.each([
  ['<h2>价格</h2><p>每局 <b>50</b><br>钻石</p>', '<h2>价格</h2><p>每局 <b>50</b><br>钻石</p>'],
  ['<table><tr><td colspan="2">x</td></tr></table>', /<td colspan="2">x<\/td>/],
  ['<img src="https://a.example/1.png" width="50%" onerror="x()">', /^<img .*width="50%">$/],
  ['<img src="//a.example/1.png"><img src="1.png">', '<img><img>'],
  ['<a href="https://a.example">x</a>', '<a href="https://a.example">x</a>'],
  ['<a href=" java&#10;script:x()">x</a><a href="file:///c:/">y</a>', '<a>x</a><a>y</a>'],
  ['<a href="#">x</a><a href="">y</a>', '<a href="#">x</a><a href="">y</a>'],
  [
    '<a href="#fee">x</a><p id="fee">y</p>',
    '<a href="#user-content-fee">x</a><p id="user-content-fee">y</p>',
  ],
  [
    '<p style="color: red; position: fixed; inset: 0; background: url(https://a.example)">x</p>',
    /^<p style="color: red; background-color: [a-z]+">x<\/p>$/,
  ],
  ['<p class="fixed inset-0" data-x="1" aria-label="x">y</p>', '<p>y</p>'],
  ['<form action="https://a.example"><input><button>x</button></form>', 'x'],
  ['<iframe src="https://a.example"></iframe><style>*{}</style><svg><a>x</a></svg>', ''],
])('%s becomes %s', async (html, expected) => {
  const cleaned = await clean(html)
  if (typeof expected === 'string') expect(cleaned).toBe(expected)
  else expect(cleaned).toMatch(expected)
})
