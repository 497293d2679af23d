// Leads all that goes to the internet to one server on this computer, which stands for every name that it has a certificate for. Any
// other name fails, so no test gets out unnoticed.

import tls from 'node:tls'
import { selfSigned } from '../certificate.fake.ts'
import { type Answer, listen } from '../https/server.fake.ts'

export const GOOGLE = ['accounts.google.com', 'oauth2.googleapis.com', 'www.googleapis.com', 'gmail.googleapis.com']

export async function internet(t: { after(work: () => unknown): void }, answer: Answer, names = GOOGLE) {
  const certificates = new Map(names.map(host => [host, selfSigned({ host })]))
  const port = await listen(t, answer, {
    ...certificates.get(names[0] ?? ''),
    SNICallback(name, done) {
      const own = certificates.get(name)
      done(own ? null : new Error(`No ${name} here.`), own && tls.createSecureContext(own))
    },
  })
  return { port, certificates: [...certificates.values()].map(({ cert }) => cert).join('') }
}

/** From here on this process finds that server behind port 443. */
export function leadTo(port: number): void {
  const { connect } = tls
  tls.connect = ((to: { port?: number | string }, ...rest: []) => {
    const isWeb = typeof to === 'object' && Number(to.port) === 443
    return Reflect.apply(connect, tls, [isWeb ? { ...to, host: '127.0.0.1', hostname: '127.0.0.1', port } : to, ...rest])
  }) as never
}
