// The settings of whoever makes releases, and what a release needs besides the program: its marks, its signatures and its description.
import { createPrivateKey, hash, type KeyObject, sign, X509Certificate } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { REVISION } from '../app/records/migrate.ts'
import { inspect } from '../app/updates/authenticode.ts'
import { verify } from '../app/updates/release.ts'
import { encoded, FILES, keyId, readPolicy, type Settings } from './release-keys.ts'
import type { Signing } from './signing.ts'
import { setupName } from './windows-setup.ts'

export interface Release extends Settings {
  folder: string
  signing: Signing
  rootPublic: string
  key: KeyObject
  policy: ReturnType<typeof readPolicy>
  signer: X509Certificate
  /** What is new, for customers. */
  notes: string
}

/** What programs take. */
const LONGEST_NOTES = 4000

/** Reads all at once: a release takes minutes, and what is missing should be known before. */
export function readRelease(folder: string): Release {
  const read = (name: string) => readFileSync(join(folder, name), 'utf8')
  const settings = JSON.parse(read(FILES.settings)) as Settings
  const signer = new X509Certificate(read(settings.certificate))
  if (Date.parse(signer.validTo) < Date.now()) throw new Error(`${settings.certificate} has expired, so no program would install this.`)
  const notes = existsSync(join(folder, 'notes.txt')) ? read('notes.txt').trim() : ''
  if (notes.length > LONGEST_NOTES) throw new Error(`notes.txt is longer than ${LONGEST_NOTES} characters.`)
  return {
    ...settings,
    folder,
    signing: { words: settings.sign, folder },
    rootPublic: read(FILES.rootPublic),
    key: createPrivateKey(read(FILES.releaseKey)),
    policy: readPolicy(folder),
    signer,
    notes,
  }
}

/** What the program of this release finds beside its modules. */
export const marksOf = (
  { rootPublic, publicFeed }: Pick<Release, 'rootPublic' | 'publicFeed'>,
  version: string,
): Record<string, string> => ({
  'update-public.pem': rootPublic,
  ...(publicFeed && {
    'publisher-update-feed.json': JSON.stringify({ version: 1, appVersion: version, channel: 'stable', publicReady: true }),
  }),
})

/** Each release has a higher number than all before it. It follows from the version, which no wrong clock and no lost folder changes. */
const sequenceOf = (version: string) => version.split('.').reduce((number, part) => number * 65_536 + Number(part), 0)

/** Describes a signed Setup file, so that programs take it. */
export function describe(release: Release, setup: string, version: string, notes: string): string {
  const { certificate, signer, kind, channel, download, rootPublic, key, policy } = release
  const bytes = readFileSync(setup)
  if (!inspect(bytes).cms.includes(signer.raw)) throw new Error(`Setup was not signed with ${certificate}.`)

  const described = Buffer.from(
    JSON.stringify({
      v: 2,
      product: 'fernlight-desktop-update',
      version,
      file: setupName(version),
      sha256: hash('sha256', bytes),
      size: bytes.length,
      minSchema: 0,
      maxSchema: REVISION,
      channel,
      sequence: sequenceOf(version),
      keyId: keyId(key),
      policyEpoch: policy.epoch,
      authenticode: { certificateSHA256: signer.fingerprint256.replaceAll(':', '').toLowerCase(), kind },
      notes,
      url: download ? `${download}/${setupName(version)}` : null,
    }),
  )
  const token = JSON.stringify({
    v: 2,
    policy: { payload: policy.payload, signature: policy.signature },
    payload: encoded(described),
    signature: encoded(sign(null, described, key)),
  })
  // As every program will.
  verify(token, rootPublic, REVISION)
  return token
}
