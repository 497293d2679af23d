import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Browser } from './browser.ts'
import { openPlaces } from './places.ts'

test('a browser that ends while its window opens fails once, where somebody waits', async () => {
  const ended = Promise.withResolvers<void>()
  const send = async () => {
    ended.resolve()
    await new Promise(resolve => setImmediate(resolve))
    throw new Error('The browser has ended.')
  }
  const browser = { browser: { send, on() {} }, closed: ended.promise, headless: true } as unknown as Browser
  const places = openPlaces(browser)
  await assert.rejects(places.first('key'), /has ended/)
  await assert.rejects(places.open({}), /has ended/)
})
