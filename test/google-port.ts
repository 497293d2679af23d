// Loaded into the program before it starts: Google is a server of the test, which is known to it by a client file of the test. Where
// the computer has no protected strings, some of the test's own stand in.
import { registerHooks } from 'node:module'
import { bundled } from '../app/google/client.ts'
import { leadTo } from '../app/google/network.fake.ts'
import { release } from '../app/main/release.ts'

leadTo(Number(process.env['GOOGLE_PORT']))
bundled.file = process.env['GOOGLE_CLIENT'] ?? ''
// A release as its maker would build it that offers accounts.
if (process.env['WITH_ACCOUNTS']) release.cloudWorkspaces = true

if (process.platform !== 'win32') {
  const own = import.meta.resolve('./protection.ts')
  registerHooks({
    resolve(name, context, next) {
      const found = next(name, context)
      return found.url.endsWith('/app/google/protection.ts') && context.parentURL !== own ? { ...found, url: own } : found
    },
  })
}
