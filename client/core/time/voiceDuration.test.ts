import { expect, test } from 'vitest'
import { formatVoiceDuration } from './voiceDuration'

test.each([
  [0.3, '1″'],
  [59, '59″'],
  [59.6, '1:00'],
  [65, '1:05'],
])('%d s reads %s', (seconds, text) => expect(formatVoiceDuration(seconds)).toBe(text))
