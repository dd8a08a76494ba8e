import { expect, test } from 'vitest'
import { haveAllArrived, isAnyLeaving, sendInTurn } from './leavingMessages'

const settled = () => new Promise((resolve) => setTimeout(resolve))

test('words of a chat leave in turn, wait for no file, and stop at the first that is refused', async () => {
  const log: string[] = []
  const answers = new Map<string, (isRefused?: boolean) => void>()
  function send(text: string, { chatId = 'a', hasFiles = false } = {}): void {
    const sent = sendInTurn(chatId, hasFiles, () => {
      log.push(text)
      return new Promise<void>((resolve, reject) => {
        answers.set(text, (isRefused) => (isRefused ? reject(new Error('no')) : resolve()))
      })
    })
    sent.catch(() => log.push(`${text} refused`))
  }
  send('video', { hasFiles: true })
  for (const text of ['1', '2', '3']) send(text)
  send('other', { chatId: 'b' })
  await settled()
  expect(log.splice(0)).toEqual(['video', '1', 'other'])

  answers.get('1')?.()
  await settled()
  const arrived = [haveAllArrived('a'), haveAllArrived('b')]
  answers.get('2')?.(true)
  answers.get('other')?.()
  await settled()
  expect(log.splice(0)).toEqual(['2', '2 refused', '3 refused'])
  expect([isAnyLeaving('a'), isAnyLeaving('b'), isAnyLeaving()]).toEqual([true, false, true])

  answers.get('video')?.()
  expect(await Promise.all(arrived)).toEqual([false, true])
  expect(isAnyLeaving()).toBe(false)
})
