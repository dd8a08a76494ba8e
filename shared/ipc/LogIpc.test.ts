import { expect, test } from 'vitest'
import { logIpc } from './LogIpc'

const line = { level: 'info', module: 'App', message: '' }

test.each([
  ['invalid log payload', null],
  ['invalid log payload', [line]],
  ['invalid log level', { ...line, level: 'fatal', module: '' }],
  ['invalid log module', { ...line, module: '', message: 1 }],
  ['invalid log message', { ...line, message: undefined, meta: [] }],
  ['invalid log meta', { ...line, meta: null, process: 'x' }],
  ['invalid log meta', { ...line, meta: [] }],
  ['invalid log process', { ...line, process: 'x' }],
])('%s: %o', (text, payload) => {
  expect(logIpc.write.payload?.safeParse(payload).error?.issues[0]?.message).toBe(text)
})

test("a page's line names its process", () => {
  expect(logIpc.write.payload?.parse({ ...line, meta: undefined })).toMatchObject({
    process: '渲染层',
  })
})

test('what does not fit a request for the tail counts as left out', () => {
  const read = (payload: unknown) => logIpc.readTail.payload?.parse(payload)
  expect(read(undefined)).toEqual({})
  expect(read([])).toEqual({})
  expect(
    read({ lines: Number.POSITIVE_INFINITY, date: '../2026-01-01', minLevel: 'fatal' }),
  ).toEqual({})
})
