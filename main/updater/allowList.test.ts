/*
 * Checks which addresses pass a list with one entry that ends in a slash and one that doesn't.
 */
import { expect, test } from 'vitest'
import { isAllowedAddress } from './allowList'

const allowed = ['https://cdn.example.com/client/', 'https://pages.example.com/download']

// The address is parsed before it is compared: '..' is resolved first, and what stands before '@'
// is no host. 'downloads' merely begins like 'download' and doesn't lie below it.
test.each([
  ['https://cdn.example.com/client/win/setup.exe', true],
  ['https://pages.example.com/download', true],
  ['https://pages.example.com/download/mac', true],
  ['https://pages.example.com/downloads', false],
  ['https://cdn.example.com/other/setup.exe', false],
  ['https://cdn.example.com/client/../other/setup.exe', false],
  ['https://cdn.example.com.evil.org/client/setup.exe', false],
  ['https://cdn.example.com@evil.org/client/setup.exe', false],
  ['http://cdn.example.com/client/setup.exe', false],
  ['https://cdn.example.com:8443/client/setup.exe', false],
  ['client/setup.exe', false],
])('%s may be used: %s', (address, expected) => {
  expect(isAllowedAddress(address, allowed)).toBe(expected)
})
