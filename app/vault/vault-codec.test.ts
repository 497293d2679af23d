import assert from 'node:assert/strict'
import { test } from 'node:test'
import { freeze } from '../records/lasting.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { decode, encode } from './vault-codec.ts'

const sealedForm = (records: object) => JSON.parse(Buffer.concat(encode(records as BusinessRecords)).toString()) as Record<string, unknown>

// Digests made with Python's hashlib.
const plain = { text: 'a'.repeat(4096), sha256: 'c93eee2d0db02f10acc7460d9576e122dcf8cd53c4bf8dfcae1b3e74ebcfff5a' }
const accented = { text: 'é'.repeat(5000), sha256: '349e5086ea495fe725baa7b08612d860e91c5e0dec8e42b4ec5ba1b051700f48' }
const reference = ({ sha256 }: typeof plain) => ({ __ZRN_ASSET__: sha256 })

test('each text of 4096 characters and more is stored once, and comes back to every place', () => {
  const short = plain.text.slice(1)
  const records = { logo: accented.text, none: null, list: [short, plain.text, { logo: accented.text }], [plain.text]: 1 }
  const before = structuredClone(records)
  const sealed = sealedForm(records)
  assert.deepEqual(Object.entries(sealed), [
    ['recordEncoding', 'ZRN-ASSET-TABLE-1'],
    ['assets', { [accented.sha256]: accented.text, [plain.sha256]: plain.text }],
    ['records', { logo: reference(accented), none: null, list: [short, reference(plain), { logo: reference(accented) }], [plain.text]: 1 }],
  ])
  assert.deepEqual(records, before)
  const opened = decode(sealed)
  assert.equal(JSON.stringify(opened), JSON.stringify(records))
})

test('what never changes is written as everything else, the first time and after it', () => {
  const entry = freeze({ action: 'Zażółć "7 £"', after: { logo: accented.text, note: plain.text } })
  const invoice = freeze({ company: { logo: plain.text }, first: entry })
  const written = (mark: string) => {
    const records = { mark, activity: [entry, entry], documents: [{ issuedSnapshot: invoice, number: null }], last: accented.text }
    const sealed = sealedForm(records)
    assert.deepEqual(Object.keys(sealed['assets'] as object), [accented.sha256, plain.sha256])
    assert.equal(JSON.stringify(decode(sealed)), JSON.stringify(records))
  }
  written('one')
  written('two')
})

test('a value that would not come back is refused', () => {
  for (const lost of [{ amount: Number.NaN }, [undefined], { price: { pence: Infinity } }, { __ZRN_ASSET__: plain.sha256 }]) {
    assert.throws(() => encode({ lost } as never), /could not be saved. Your records are as they were/)
  }
  assert.equal(JSON.stringify(decode(sealedForm({ note: undefined, amount: 0 }))), '{"amount":0}')
})

test('texts that were cut inside different emoji stay apart', () => {
  const records = ['\ud83c', '\udbff'].map(half => plain.text + half)
  assert.deepEqual(decode(sealedForm(records)), records)
})

test('a payload that was meddled with is refused', () => {
  const assets = { [plain.sha256]: plain.text }
  const payload = (records: unknown, more = {}) => ({ recordEncoding: 'ZRN-ASSET-TABLE-1', assets, records, ...more })
  const asset = reference(plain)
  const faults: [unknown, RegExp][] = [
    [null, /Invalid compact encrypted records/],
    [payload({}, { recordEncoding: 'ZRN-ASSET-TABLE-2' }), /Invalid compact encrypted records/],
    [payload({}, { assets: [] }), /Invalid compact encrypted records/],
    [payload(undefined), /Invalid compact encrypted records/],
    [payload({}, { assets: { [plain.sha256]: `${plain.text}!` } }), /asset verification/],
    [payload({}, { assets: { [accented.sha256]: 5 } }), /asset verification/],
    [payload([reference(accented)]), /asset reference/],
    [payload([{ __ZRN_ASSET__: 'toString' }]), /asset reference/],
    [payload([{ ...asset, more: 1 }]), /asset reference/],
    [payload(Array.from({ length: 500_001 }, () => asset)), /asset reference/],
  ]
  for (const [fault, message] of faults) assert.throws(() => decode(fault), message)
  assert.equal((decode(payload(Array.from({ length: 500_000 }, () => asset))) as unknown as string[]).at(-1), plain.text)
})
