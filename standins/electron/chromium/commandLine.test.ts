/*
 * Checks that the first call of switchArguments settles the list: a switch appended after it
 * leaves the result of a second call as it was.
 */
import { expect, test } from 'vitest'
import {
  liftBackgroundThrottling,
  throttlingExemptions,
} from '@/main/bootstrap/backgroundThrottling'
import { commandLine, switchArguments } from './commandLine'

test('Chromium starts with all that the client will ask for, and hears of nothing later', () => {
  const given = switchArguments()
  liftBackgroundThrottling()
  commandLine.appendSwitch('too-late')
  expect(Object.values(throttlingExemptions())).toEqual([true, true, true, true])
  expect(switchArguments()).toEqual(given)
})
