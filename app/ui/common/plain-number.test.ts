import assert from 'node:assert/strict'
import { test } from 'node:test'
import { plainNumber } from './plain-number.ts'

test('a number is read as it is written, and never as another one', () => {
  const typed = {
    '1.5': '1.5',
    '1,5': '1.5',
    '12.125': '12.125',
    '£1,234.50': '1234.50',
    '1.234,50': '1234.50',
    '1 234,56': '1234.56',
    '1 234': '1234',
    '12,345,678.90': '12345678.90',
    '.5': '0.5',
    '5.': '5',
    '-12,50': '-12.50',
    '−£1,234.50': '-1234.50',
    '£-12.50': '-12.50',
    // A thousand and more, or one and a bit? And these are no numbers.
    '1,234': '1,234',
    '1 2': '1 2',
    '12-': '12-',
    '1.2.3': '1.2.3',
    '.': '.',
    '': '',
  }
  assert.deepEqual(Object.fromEntries(Object.keys(typed).map(text => [text, plainNumber(text)])), typed)
})
