import { X509Certificate } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { selfSigned } from '../../app/certificate.fake.ts'
import type { Signing } from '../../tools/signing.ts'

/** Puts a certificate that signs programs, and that nobody trusts, into a folder; answers how to sign with it, and its digest. */
export function testCertificate(folder: string, name: string, kind: Parameters<typeof selfSigned>[0] = {}) {
  const { key, cert } = selfSigned({ host: name, signs: 'programs', ...kind })
  const [keyFile, file] = [`${name}.key`, `${name}.pem`]
  writeFileSync(join(folder, keyFile), key)
  writeFileSync(join(folder, file), cert)
  const signing: Signing = { words: ['-certs', file, '-key', keyFile], folder }
  return { signing, sha256: new X509Certificate(cert).fingerprint256.replaceAll(':', '').toLowerCase() }
}
