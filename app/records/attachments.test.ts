import assert from 'node:assert/strict'
import { setImmediate } from 'node:timers/promises'
import { suite, test } from 'node:test'
import type { LocalObjectReference } from '../shared/records.ts'
import * as context from './attachment-context.ts'
import { decode, fileOrNote, logo, receipt } from './attachments.ts'

const MIB = 1024 * 1024
const PNG = 'iVBORw0KGgo='
const unavailable = { message: 'LOCAL_OBJECT_UNAVAILABLE', code: 'LOCAL_OBJECT_UNAVAILABLE' }

const file = Buffer.from('%PDF-1.7')
const reference: LocalObjectReference = { format: 'ZRN-LOCAL-OBJECT-1', sha: 'a'.repeat(64), bytes: file.length, mime: 'application/pdf' }
const store = (holds = true): context.Resolver => ({ verify: () => holds, read: () => file })
const read = () => String(decode(reference, MIB))

test('only the one proper Base64 text of a file is taken', () => {
  assert.deepEqual([...decode('AAAA', 3)], [0, 0, 0])
  for (const data of ['', 'AA\nA', 'AA A', '-_-_', 'Q=Q=', 'QR==', 'QQ', 'AAAAAAAA', 5, null]) {
    assert.throws(() => decode(data, 3), { message: 'Attachment is invalid or exceeds the safe file limit.' }, String(data))
  }
})

suite('a file must be what it says', () => {
  const cases: [what: string, check: () => unknown, message: string][] = [
    ['a PNG as JPEG', () => receipt({ name: 'a.jpg', type: 'image/jpeg', data: PNG }), 'Receipt contents do not match the PDF/image type.'],
    ['a long name', () => receipt({ name: 'x'.repeat(256), type: 'image/png', data: PNG }), 'Invalid receipt name.'],
    ['a text', () => receipt({ name: 'a.png', type: 'image/png', data: 'AAAA' }), 'Use a PDF, PNG, JPEG or WebP receipt.'],
    ['a GIF as the logo', () => logo('data:image/gif;base64,R0lGODlh'), 'Logo must be a PNG, JPEG or WebP image below 2 MiB.'],
    [
      'a logo of 3 MiB',
      () => logo(`data:image/png;base64,${'A'.repeat(4 * MIB)}`),
      'Attachment is invalid or exceeds the safe file limit.',
    ],
  ]
  for (const [what, check, message] of cases) test(what, () => assert.throws(check, { message }))

  test('sound ones pass', () => {
    assert.equal(receipt({ name: 'a.png', type: 'image/png', data: PNG }), 8)
    for (const value of [undefined, '', `data:image/png;base64,${PNG}`]) logo(value)
  })
})

test('a reference is followed only if it is exact and the running work has its store', () => {
  assert.throws(read, unavailable)
  assert.equal(context.run(store(), read), '%PDF-1.7')
  assert.throws(() => context.run(store(false), read), unavailable)
  assert.throws(() => context.run({ ...store(), verify: () => 1 as unknown as boolean }, read), unavailable)
  assert.throws(() => context.run({ ...store(), read: () => Buffer.alloc(3) }, read), unavailable)

  const wrong = [{ more: 1 }, { bytes: 0 }, { bytes: 10 * MIB + 1 }, { bytes: 1.5 }, { sha: 'A'.repeat(64) }, { mime: 'image/gif' }]
  for (const change of wrong) {
    assert.throws(
      () => context.run(store(), () => context.verify({ ...reference, ...change }, 20 * MIB)),
      unavailable,
      JSON.stringify(change),
    )
  }
  assert.throws(() => context.run(store(), () => context.verify(reference, MIB, 'image/png')), unavailable)
})

test('work that unlocks or locks a business reads from the store of the moment', async () => {
  assert.equal(context.bind(store()), false)
  await context.scope(null, async () => {
    assert.throws(read, unavailable)
    assert.ok(context.bind(store()))
    await setImmediate()
    assert.equal(read(), '%PDF-1.7')
    context.bind(null)
    assert.throws(read, unavailable)
  })
})

test('what is read later comes from the store that the work had', () => {
  const later = context.run(store(), () => context.reader(reference, MIB))
  assert.equal(String(later()), '%PDF-1.7')
  assert.equal(String(context.run(store(false), later)), '%PDF-1.7')
})

test('one original that isn’t at hand keeps back no archive: a note takes its place', () => {
  const absent = { format: 'ZRN-LOCAL-OBJECT-1', sha: 'a'.repeat(64), bytes: 9, mime: 'application/pdf' }
  const [name, content] = fileOrNote('till.pdf', () => decode(absent, 100))
  assert.equal(name, 'till.pdf.missing.txt')
  assert.match(Buffer.from(content).toString(), /missing or damaged/)
  assert.throws(() => fileOrNote('till.pdf', () => decode('?', 100)), /Attachment is invalid/)
})
