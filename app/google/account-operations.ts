// The account of whoever is logged in, one at a time: another user or another business has another one.

import { randomBytes } from 'node:crypto'
import { join as path } from 'node:path'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import type { Request } from '../https/call.ts'
import { hasExactly } from '../records/helpers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { ACCOUNT_SESSIONS, accountBinding } from '../vault/own-names.ts'
import { openGoogle } from './browser.ts'
import { loadClient } from './client.ts'
import { importClient } from './client-import.ts'
import { diagnostic, failed } from './diagnostics.ts'
import { isOffline, requireConnections } from './gate.ts'
import type { Protection } from './protection.ts'
import { createServiceAccount, type ServiceAccount } from './service-account.ts'
import { createServiceCalls } from './service-calls.ts'
import { createSessionFile } from './session-file.ts'

export interface Service {
  environment: 'live' | 'test'
  cloudWorkspaces: boolean
  host: string
  sandbox?: { request: Request } | undefined
}

export function accountHandlers(main: Main, host: Host, protection: Protection, service: () => Service) {
  let current: { binding: string; account: ServiceAccount } | undefined
  function forget() {
    current?.account.close()
    current = undefined
  }
  main.onLock(forget)
  main.onNetwork(now => now === 'offline' && current?.account.cancel())

  function active(): ServiceAccount {
    main.requireOpen()
    if (main.workspace.mode === 'usb') {
      throw refusal('Google sessions stay on the installed Windows computer and are not copied to USB.')
    }
    const binding = accountBinding(main.records.installationId, main.profile.id, main.user.id)
    if (current?.binding === binding) return current.account
    forget()
    const account: ServiceAccount = createServiceAccount({
      file: createSessionFile({ directory: path(host.folders.userData, ACCOUNT_SESSIONS, binding), protection, binding }),
      offline: () => current?.account !== account || isOffline(main),
      openBrowser: openGoogle(host),
      connect: installationKey => {
        const { host: name, sandbox } = service()
        return createServiceCalls({
          host: name,
          installationKey,
          offline: () => current?.account !== account || isOffline(main),
          request: sandbox?.request,
        })
      },
      notify: status => current?.account === account && main.notify('google-account-changed', status),
      language: () => main.language,
      onReturnToApp: () => current?.account === account && main.toFront(),
    })
    current = { binding, account }
    account.restore()
    return account
  }

  return {
    'google-account-status': () => active().status(),
    'google-account-start': () => active().begin(),
    'google-account-check': async () => active().check(),
    'google-account-sign-out': async () => active().signOut(),
    'google-account-cancel'() {
      const account = active()
      account.cancel()
      return account.status()
    },
    async 'google-client-configure'() {
      requireConnections(main)
      const unchanged = main.session()
      try {
        const { busy = false, accountId = null } = current?.account.status() ?? {}
        if (busy || accountId) throw failed('GOOGLE_LOGIN_BUSY')
        const { canceled, filePaths } = await main.openFile({
          title: 'Choose the existing Google Desktop client JSON',
          filters: [{ name: 'Google Desktop client', extensions: ['json'] }],
        })
        unchanged()
        const [file] = filePaths
        if (canceled || file === undefined) return { cancelled: true }
        importClient(file, { directory: path(host.folders.userData, 'OAuthPrivate'), protection, clientId: loadClient().clientId })
        forget()
        return { configured: true }
      } catch (error) {
        const found = diagnostic(error, 'secure-storage', randomBytes(8).toString('hex'))
        return { configured: false, errorCode: found.code, diagnostic: found }
      }
    },
    'account-deletion-preview': async () => active().deletionPreview(),
    async 'account-deletion-confirm'(input) {
      if (!hasExactly(input, ['token', 'confirm']) || input.confirm !== true) throw failed('ACCOUNT_CLIENT_REQUEST')
      return active().deleteAccount({ token: input.token, confirm: true })
    },
  } satisfies Partial<Handlers>
}
