// Makes the keys with which new versions are signed, and the policy that says which of them counts:
//   npx node tools/release-keys.ts FOLDER
// Again, later: a new key for releases. Programs that have seen a release with it take none that was signed with the old one.
import { createPrivateKey, createPublicKey, generateKeyPairSync, hash, type KeyObject, sign } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { downloadPage } from '../app/shared/product.ts'
import { ownVersion } from './windows-folder.ts'

export const FILES = {
  settings: 'settings.json',
  rootKey: 'root-key.pem',
  rootPublic: 'update-public.pem',
  releaseKey: 'release-key.pem',
  policy: 'policy.json',
} as const

export const encoded = (value: Uint8Array | object): string =>
  Buffer.from(value instanceof Uint8Array ? value : JSON.stringify(value)).toString('base64url')

interface Policy {
  epoch: number
  keys: { id: string; spki: string }[]
  revoked: string[]
}

/** The policy of a folder as it was signed. */
export const readPolicy = (folder: string): { payload: string; signature: string } & Policy => {
  const signed = JSON.parse(readFileSync(join(folder, FILES.policy), 'utf8')) as { payload: string; signature: string }
  return { ...signed, ...(JSON.parse(Buffer.from(signed.payload, 'base64url').toString()) as Policy) }
}

/** How a policy names the key of releases. */
export const keyId = (privateKey: KeyObject): string => hash('sha256', createPublicKey(privateKey).export({ type: 'spki', format: 'der' }))

const YEARS = 5 * 365 * 86_400_000

/** What `settings.json` begins with. */
const EXAMPLE = {
  sign: ['-certs', 'certificate.pem', '-key', 'certificate-key.pem'],
  certificate: 'certificate.pem',
  kind: 'commercial',
  channel: 'stable',
  download: downloadPage as string,
  publicFeed: true,
  minimumSafeVersion: ownVersion,
}
export type Settings = typeof EXAMPLE

export function makeKeys(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const file = (name: keyof typeof FILES) => join(folder, FILES[name])
  const write = (name: keyof typeof FILES, text: string | Buffer) => {
    writeFileSync(`${file(name)}.new`, text, { mode: 0o600, flush: true })
    renameSync(`${file(name)}.new`, file(name))
  }
  const json = (value: unknown) => `${JSON.stringify(value, null, 2)}\n`
  if (!existsSync(file('settings'))) write('settings', json(EXAMPLE))
  if (!existsSync(file('rootPublic'))) {
    // Where all else is lost, the root key comes back from its stick: installed programs trust no other.
    if (!existsSync(file('rootKey'))) {
      const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 4096 })
      write('rootKey', privateKey.export({ type: 'pkcs8', format: 'pem' }))
    }
    write('rootPublic', createPublicKey(readFileSync(file('rootKey'))).export({ type: 'spki', format: 'pem' }))
  }
  if (!existsSync(file('rootKey'))) throw new Error(`Put ${FILES.rootKey} back into the folder first: only it makes keys count.`)

  const { minimumSafeVersion } = JSON.parse(readFileSync(file('settings'), 'utf8')) as Settings
  const before = existsSync(file('policy')) ? readPolicy(folder) : undefined
  const { privateKey, publicKey } = generateKeyPairSync('ed25519')
  // Clocks differ.
  const notBefore = new Date(Date.now() - 86_400_000)
  const payload = Buffer.from(
    JSON.stringify({
      v: 1,
      product: 'zrn-release-keys',
      // Higher than all before it, also where the last ones are lost.
      epoch: Math.max((before?.epoch ?? 0) + 1, Date.now()),
      minimumSafeVersion,
      keys: [{ id: keyId(privateKey), spki: encoded(publicKey.export({ type: 'spki', format: 'der' })) }],
      revoked: [...(before?.revoked ?? []), ...(before?.keys ?? []).map(({ id }) => id)].slice(-32),
      notBefore: notBefore.toISOString(),
      notAfter: new Date(notBefore.getTime() + YEARS).toISOString(),
    }),
  )
  const signature = sign('RSA-SHA256', payload, createPrivateKey(readFileSync(file('rootKey'))))
  write('releaseKey', privateKey.export({ type: 'pkcs8', format: 'pem' }))
  write('policy', json({ payload: encoded(payload), signature: encoded(signature) }))
}

if (import.meta.main) {
  const [folder] = process.argv.slice(2)
  if (!folder) {
    console.error('Where shall the keys be kept? npx node tools/release-keys.ts FOLDER')
    process.exit(1)
  }
  makeKeys(resolve(folder))
  console.log(`The keys are in ${resolve(folder)}. RELEASING.md says what to do with them.`)
}
