import { expect, test } from 'vitest'

test('a terminal that closes is no error to log', async () => {
  const close = () => process.stdout.emit('error', new Error('write EPIPE'))
  expect(close).toThrow()
  await import('./mainLogger')
  expect(close).not.toThrow()
})
