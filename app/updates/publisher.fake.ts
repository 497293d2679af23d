import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setClock } from '../shared/business-date.ts'
import { URL as feed } from './feed.ts'

// What is signed here counts for some years only.
setClock(() => Date.parse('2027-01-01T00:00:00.000Z'))

const base64 = (value: Uint8Array | object) =>
  Buffer.from(value instanceof Uint8Array ? value : JSON.stringify(value)).toString('base64url')
const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

const root = generateKeyPairSync('rsa', { modulusLength: 2048 })

/** A publisher with keys of its own, who signs whatever a test asks for. */
export const rootKey = root.publicKey.export({ type: 'spki', format: 'pem' })
export const signedByRoot = (bytes: Uint8Array, key = root.privateKey) => sign('RSA-SHA256', bytes, key)

export function releaseKey() {
  const { privateKey, publicKey } = generateKeyPairSync('ed25519')
  const spki = publicKey.export({ type: 'spki', format: 'der' })
  return { privateKey, entry: { id: sha256(spki), spki: base64(spki) } }
}

const first = releaseKey()
export const keyId = first.entry.id

export const policyOf = (changes: object = {}) => ({
  v: 1,
  product: 'zrn-release-keys',
  epoch: 1,
  minimumSafeVersion: '1.0.40',
  keys: [first.entry],
  revoked: [] as string[],
  notBefore: '2026-01-01T00:00:00.000Z',
  notAfter: '2029-01-01T00:00:00.000Z',
  ...changes,
})

/** Where the maker tells of new versions, and in these tests has their Setup files too. */
export const server = new URL(feed).hostname

/** The Setup file of a version: never run, but whole. */
export const setupOf = (version: string) => Buffer.from(`MZ the program in its version ${version}`)

export const payloadOf = (version: string, changes: object = {}) => ({
  v: 2,
  product: 'fernlight-desktop-update',
  version,
  file: `ZRNPane-Setup-${version}.exe`,
  sha256: sha256(setupOf(version)),
  size: setupOf(version).length,
  minSchema: 0,
  maxSchema: 9,
  channel: 'stable',
  sequence: Number(version.split('.')[2]),
  keyId,
  policyEpoch: 1,
  authenticode: { certificateSHA256: 'c'.repeat(64), kind: 'commercial' },
  notes: `What is new in ${version}`,
  url: `https://${server}/ZRNPane-Setup-${version}.exe`,
  ...changes,
})

interface Parts {
  payload?: object | Uint8Array
  policy?: object | Uint8Array
  /** Changes the manifest after all is signed. */
  manifest?: object
  key?: typeof first.privateKey
  authority?: typeof root.privateKey
}

/** The manifest of a version, signed as it stands. */
export function manifestOf(version: string, { payload = {}, policy = {}, manifest = {}, key, authority }: Parts = {}): string {
  const bytes = (value: object | Uint8Array, whole: (changes: object) => object) =>
    value instanceof Uint8Array ? value : Buffer.from(JSON.stringify(whole(value)))
  const policyBytes = bytes(policy, policyOf)
  const payloadBytes = bytes(payload, changes => payloadOf(version, changes))
  return JSON.stringify({
    v: 2,
    policy: { payload: base64(policyBytes), signature: base64(signedByRoot(policyBytes, authority)) },
    payload: base64(payloadBytes),
    signature: base64(sign(null, payloadBytes, key ?? first.privateKey)),
    ...manifest,
  })
}

/** What older versions were described with. */
export function legacyManifestOf(version: string, changes: object = {}): string {
  const { file, sha256, size, minSchema, maxSchema, product } = payloadOf(version)
  const body = Buffer.from(JSON.stringify({ product, v: 1, version, file, sha256, size, minSchema, maxSchema, ...changes }))
  return `${base64(body)}.${base64(signedByRoot(body))}`
}

/** Puts a version's Setup file into a folder. */
export function placeSetup(folder: string, version: string): string {
  const file = join(folder, `ZRNPane-Setup-${version}.exe`)
  writeFileSync(file, setupOf(version))
  return file
}
