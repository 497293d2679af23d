// Whether the description of a new version is authentic, and whether that version may be installed here. Trust is a chain of two:
// the packaged root key signs a policy, which names the keys of releases; one of those signs the release itself, which describes
// exactly one Setup file. Nothing here can sign.

import { createPublicKey, hash as digest, type KeyObject, verify as isSigned } from 'node:crypto'
import { hasExactly, isMembers } from '../records/helpers.ts'
import { isDigest } from '../records/values.ts'
import { now as currentTime } from '../shared/business-date.ts'
import { type Refusal, refusal } from '../shared/refusal.ts'

export const LARGEST_SETUP = 500 * 1024 * 1024
export const LARGEST_MANIFEST = 65_536

/** No release below this one is ever accepted, whatever a policy says. */
const FLOOR = '0.99.32'

const LONGEST_POLICY = 5 * 366 * 86_400_000

interface Described {
  version: string
  file: string
  sha256: string
  size: number
  minSchema: number
  maxSchema: number
  channel?: 'stable' | 'preview'
}

/** What a release says of itself, once that is proved. */
export interface Release extends Readonly<Required<Described>> {
  readonly v: 2
  readonly product: string
  readonly sequence: number
  readonly keyId: string
  readonly policyEpoch: number
  readonly authenticode: Readonly<{ certificateSHA256: string; kind: 'self-signed' | 'commercial' }>
  readonly notes: string
  readonly url: string | null
  readonly trust: Readonly<{
    epoch: number
    minimumSafeVersion: string
    policySHA256: string
    /** Of the whole manifest as it was received: the name of this release everywhere else. */
    manifestSHA256: string
  }>
}

/** What older versions described themselves with. It can be read, but nothing that it describes is ever installed. */
export interface LegacyRelease extends Readonly<Described> {
  readonly v: 1
  readonly trust?: undefined
}

export type AnyRelease = Release | LegacyRelease

/** What this installation already knows of releases. */
export interface Trust {
  epoch: number
  minimumSafeVersion: string
  policySHA256: string
  sequence: number
  sha256: string
}

type OtherCode =
  | 'SIZE'
  | 'FORMAT'
  | 'FIELDS'
  | 'ENCODING'
  | 'JSON'
  | 'AUTHORITY_SIGNATURE'
  | 'POLICY'
  | 'VERSION'
  | 'KEY'
  | 'MANIFEST'
  | 'URL'
  | 'CERTIFICATE'
  | 'ED25519_SIGNATURE'

const invalid = (code: OtherCode): Refusal =>
  refusal('Release signature or manifest is invalid ({code}).', { code: `RELEASE_${code}` }, `RELEASE_${code}`)

const tooOld = () =>
  refusal('This release is below the minimum safe version or uses an obsolete signing policy.', 'RELEASE_SECURITY_ROLLBACK')

const notNewer = () => refusal('Choose a newer authorised release. Unsafe downgrades are blocked.', 'RELEASE_ROLLBACK')

const hash = (bytes: Uint8Array | string): string => digest('sha256', bytes)

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 1

const VERSION = /^(?:0|[1-9]\d{0,4})(?:\.(?:0|[1-9]\d{0,4})){2}$/

function partsOf(version: unknown): number[] {
  const parts = typeof version === 'string' && VERSION.test(version) ? version.split('.').map(Number) : []
  if (parts.length === 0 || parts.some(part => part > 65_535)) throw invalid('VERSION')
  return parts
}

/** The order of two versions: -1, 0 or 1. */
export function compare(a: unknown, b: unknown): -1 | 0 | 1 {
  const [one, other] = [partsOf(a), partsOf(b)]
  const at = one.findIndex((part, i) => part !== other[i])
  return at < 0 ? 0 : one[at]! < other[at]! ? -1 : 1
}

/** The bytes of an unpadded base64url text, which has only one way of being written. */
function decoded(value: unknown, limit: number): Buffer {
  if (typeof value !== 'string' || value.length > 2 * limit || !/^[\w-]+$/.test(value)) throw invalid('ENCODING')
  const bytes = Buffer.from(value, 'base64url')
  if (bytes.length > limit || bytes.toString('base64url') !== value) throw invalid('ENCODING')
  return bytes
}

function parsed(bytes: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes))
  } catch {
    throw invalid('JSON')
  }
}

function having<K extends string>(value: unknown, names: readonly K[]): Readonly<Record<K, unknown>> {
  if (!hasExactly(value, names)) throw invalid('FIELDS')
  return value
}

/** Whether the root key has signed these bytes. */
function hasAuthority(bytes: Buffer, signature: Buffer, rootKey: string): boolean {
  try {
    const key = createPublicKey(rootKey)
    const { modulusLength = 0 } = key.asymmetricKeyDetails ?? {}
    return key.asymmetricKeyType === 'rsa' && modulusLength >= 2048 && isSigned('RSA-SHA256', bytes, key, signature)
  } catch {
    return false
  }
}

/** The moment that a text names in the one form allowed; otherwise no number, which no comparison takes. */
function moment(value: unknown): number {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN
  return !Number.isNaN(time) && new Date(time).toISOString() === value ? time : Number.NaN
}

const POLICY = ['v', 'product', 'epoch', 'minimumSafeVersion', 'keys', 'revoked', 'notBefore', 'notAfter'] as const

interface Options {
  /** The moment of the check, in milliseconds. */
  now?: number
  /**
   * The release lies here already, verified when it came: it may have outlived its policy and the records that it reads. That
   * makes it neither false nor damaged.
   */
  isKept?: boolean
}

function readPolicy(policy: Buffer, { now = currentTime().getTime(), isKept = false }: Options) {
  const { v, product, epoch, minimumSafeVersion, keys, revoked, notBefore, notAfter } = having(parsed(policy), POLICY)
  const [from, to] = [moment(notBefore), moment(notAfter)]
  const isRight =
    v === 1 &&
    product === 'zrn-release-keys' &&
    isCount(epoch) &&
    Array.isArray(keys) &&
    keys.length >= 1 &&
    keys.length <= 8 &&
    Array.isArray(revoked) &&
    revoked.length <= 32 &&
    revoked.every(isDigest) &&
    new Set(revoked).size === revoked.length &&
    to > from &&
    to - from <= LONGEST_POLICY &&
    (isKept || (now >= from && now < to))
  if (!isRight) throw invalid('POLICY')
  partsOf(minimumSafeVersion)
  const known = new Map<string, KeyObject>()
  for (const entry of keys as unknown[]) {
    const { id, spki } = having(entry, ['id', 'spki'])
    const der = decoded(spki, 256)
    const key = keyIn(der)
    if (!isDigest(id) || id !== hash(der) || key?.asymmetricKeyType !== 'ed25519' || known.has(id)) throw invalid('KEY')
    known.set(id, key)
  }
  return { epoch, minimumSafeVersion: minimumSafeVersion as string, keys: known, revoked }
}

function keyIn(der: Buffer): KeyObject | undefined {
  try {
    return createPublicKey({ key: der, format: 'der', type: 'spki' })
  } catch {
    return undefined
  }
}

const PAYLOAD = [
  'v',
  'product',
  'version',
  'file',
  'sha256',
  'size',
  'minSchema',
  'maxSchema',
  'channel',
  'sequence',
  'keyId',
  'policyEpoch',
  'authenticode',
  'notes',
  'url',
] as const

/** An address that is fetched without handing over a name, a password or a place in the page. */
export function isPlainAddress(value: unknown): value is string {
  const url = typeof value === 'string' ? URL.parse(value) : null
  return url?.protocol === 'https:' && !url.username && !url.password && !(value as string).includes('#')
}

/**
 * The release that a manifest describes, if every signature and every rule holds. `schema`: the revision of the records that
 * the release shall read.
 */
export function verify(token: unknown, rootKey: string, schema = 9, options: Options = {}): Release {
  const { now = 0, isKept = false } = options
  if (typeof token !== 'string' || Buffer.byteLength(token) > LARGEST_MANIFEST || !Number.isSafeInteger(now)) throw invalid('SIZE')
  const manifest = having(parsed(Buffer.from(token)), ['v', 'policy', 'payload', 'signature'])
  if (manifest.v !== 2) throw invalid('FORMAT')
  const signed = having(manifest.policy, ['payload', 'signature'])
  const policyBytes = decoded(signed.payload, 16_000)
  if (!hasAuthority(policyBytes, decoded(signed.signature, 1024), rootKey)) throw invalid('AUTHORITY_SIGNATURE')
  const policy = readPolicy(policyBytes, options)

  const bytes = decoded(manifest.payload, 16_000)
  const release = having(parsed(bytes), PAYLOAD)
  const { version, file, size, minSchema, maxSchema, channel, keyId, authenticode, notes, url } = release
  const key = policy.revoked.includes(keyId as string) ? undefined : policy.keys.get(keyId as string)
  const isRight =
    release.v === 2 &&
    release.product === 'fernlight-desktop-update' &&
    file === `ZRNPane-Setup-${String(version)}.exe` &&
    isDigest(release.sha256) &&
    Number.isSafeInteger(size) &&
    (size as number) >= 2 &&
    (size as number) <= LARGEST_SETUP &&
    reads(minSchema, maxSchema, isKept ? undefined : schema) &&
    (channel === 'stable' || channel === 'preview') &&
    isCount(release.sequence) &&
    key !== undefined &&
    release.policyEpoch === policy.epoch &&
    typeof notes === 'string' &&
    notes.length <= 4000
  if (!isRight || compare(version, policy.minimumSafeVersion) < 0) throw invalid('MANIFEST')
  if (url !== null && !isPlainAddress(url)) throw invalid('URL')
  const { certificateSHA256, kind } = having(authenticode, ['certificateSHA256', 'kind'])
  const mayBeOwn = channel === 'preview' && kind === 'self-signed'
  if (!isDigest(certificateSHA256) || !(kind === 'commercial' || mayBeOwn)) throw invalid('CERTIFICATE')
  const signature = decoded(manifest.signature, 64)
  if (signature.length !== 64 || !isSigned(null, bytes, key, signature)) throw invalid('ED25519_SIGNATURE')

  return Object.freeze({
    ...(release as unknown as Release),
    authenticode: Object.freeze({ certificateSHA256, kind }),
    trust: Object.freeze({
      epoch: policy.epoch,
      minimumSafeVersion: policy.minimumSafeVersion,
      policySHA256: hash(policyBytes),
      manifestSHA256: hash(token),
    }),
  })
}

function reads(minSchema: unknown, maxSchema: unknown, schema: number | undefined): boolean {
  if (!Number.isInteger(minSchema) || !Number.isInteger(maxSchema)) return false
  const [min, max] = [minSchema as number, maxSchema as number]
  return min >= 0 && max <= 65_535 && min <= max && (schema === undefined || (schema >= min && schema <= max))
}

/**
 * Refuses a release that would take back what later ones have made safe; answers what is known from then on. Going back may
 * choose an older version, but never one below the floor, an older policy, or other contents under a number already seen.
 */
export function enforce(
  release: AnyRelease,
  stored: Partial<Trust> = {},
  currentVersion = FLOOR,
  { rollback = false } = {},
): Readonly<Trust> {
  if (release.v !== 2 || !release.trust) {
    throw refusal(
      'This update needs an Ed25519 release manifest and Windows signature. Older pilot manifests cannot be installed by this version.',
      'RELEASE_ED25519_REQUIRED',
    )
  }
  const isKnown = (value: unknown, check: (value: unknown) => boolean) => value === undefined || check(value)
  const { sequence, epoch, sha256 } = isMembers(stored) ? stored : { sequence: 0 }
  if (!isKnown(sequence, isCount) || !isKnown(epoch, isCount) || !isKnown(sha256, isDigest)) throw tooOld()
  if (release.sequence === sequence && release.sha256 !== sha256) throw notNewer()

  const { trust } = release
  const floor = [stored.minimumSafeVersion ?? FLOOR, FLOOR, trust.minimumSafeVersion].reduce((a, b) => (compare(a, b) < 0 ? b : a))
  if (compare(release.version, floor) < 0 || trust.epoch < (epoch ?? 0)) throw tooOld()
  if (trust.epoch === epoch && stored.policySHA256 !== trust.policySHA256) {
    throw refusal('The signing policy changed without a new security epoch.', 'RELEASE_POLICY_EQUIVOCATION')
  }
  const isNewer = compare(release.version, currentVersion) > 0 && release.sequence >= (sequence ?? 0)
  if (!rollback && !isNewer) throw notNewer()
  return Object.freeze({
    epoch: trust.epoch,
    minimumSafeVersion: floor,
    policySHA256: trust.policySHA256,
    sequence: Math.max(release.sequence, sequence ?? 0),
    sha256: release.sequence >= (sequence ?? 0) ? release.sha256 : sha256!,
  })
}

/** What older versions wrote: a body, a dot and the root key's signature. */
function verifyLegacy(token: unknown, rootKey: string, schema: number | undefined): LegacyRelease {
  if (typeof token !== 'string' || token.length > 20_000) throw refusal('Invalid update manifest.')
  const parts = token.trim().split('.')
  const [body, signature] = parts.map(part => Buffer.from(part, 'base64url'))
  const isWellFormed = parts.length === 2 && parts.every(part => /^[\w-]+$/.test(part))
  if (!isWellFormed || !hasAuthority(body!, signature!, rootKey)) throw refusal('Update signature is invalid.')
  const release = JSON.parse(body!.toString()) as unknown
  const isRight =
    isMembers(release) &&
    release['product'] === 'fernlight-desktop-update' &&
    release['v'] === 1 &&
    /^\d+\.\d+\.\d+$/.test(String(release['version'])) &&
    /^ZRNPane-Setup-[\d.]+\.exe$/.test(String(release['file'])) &&
    isDigest(release['sha256']) &&
    isCount(release['size']) &&
    release['size'] <= LARGEST_SETUP &&
    reads(release['minSchema'], release['maxSchema'], schema)
  if (!isRight) throw refusal('Update is incompatible or malformed.')
  const channel = release['channel']
  if (channel !== undefined && channel !== 'stable' && channel !== 'preview') throw refusal('Invalid update channel.')
  return release as unknown as LegacyRelease
}

/** The release that a manifest of today or of an older version describes. */
export const verifyManifest = (token: unknown, rootKey: string, schema = 5, options: Options = {}): AnyRelease =>
  typeof token === 'string' && token.trimStart().startsWith('{')
    ? verify(token, rootKey, schema, options)
    : verifyLegacy(token, rootKey, options.isKept ? undefined : schema)
