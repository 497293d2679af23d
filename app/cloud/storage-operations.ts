// What the Owner of a company decides about its storage: whether this computer takes part, and what the service may clear out.

import type { Main } from '../contract.ts'
import { failed } from '../google/diagnostics.ts'
import { isOffline, openUser, requireConnections } from '../google/gate.ts'
import { fields, hasExactly, isMembers, oneOf } from '../records/helpers.ts'
import { isDigest } from '../records/values.ts'
import { isOwner } from '../records/users/users.ts'
import { validateCleanup, validateCleanupResult, validateRetry, validateStorage } from '../shared/cloud-storage.ts'
import type { CleanupInput } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import type { CloudAccount, Reply } from './account.ts'
import { companiesIn } from './replies.ts'
import { requireOldInvoices } from './support.ts'
import type { KeepCopy } from './sync-types.ts'
import type { Workspace } from './workspace.ts'

interface StorageOptions {
  main: Main
  workspace: Workspace
  keepCopy: KeepCopy
  requireOffered(): void
  isLive(): boolean
  account(): Promise<CloudAccount>
}

const LONGEST_ID = 64

export function storageOperations({ main, workspace, keepCopy, requireOffered, isLive, account }: StorageOptions) {
  const changed = () => failed('MANAGED_SESSION_CHANGED')

  /** The Owner's way to the service about his storage. Whatever changes around it ends it, before an answer is used. */
  async function ownersScope() {
    requireOffered()
    main.requireOpen()
    requireConnections(main)
    if (!isOwner(main.user)) throw refusal('Only the business Owner can look after cloud storage.')
    const unchanged = main.session()
    const controller = await account()
    const who = controller.status().account?.id
    if (!who) throw failed('CLOUD116_SIGN_IN')
    const check = () => {
      try {
        unchanged()
      } catch {
        throw changed()
      }
      if (isOffline(main)) throw failed('MANAGED_OFFLINE')
      if (!isOwner(openUser(main)) || controller.status().account?.id !== who) throw changed()
    }
    check()
    const ask = async (route: string, value: object = {}): Promise<Reply> => {
      check()
      const reply = await controller.rpc(route, value, { check })
      check()
      return reply
    }
    return { accountId: who, ask, controller, check }
  }

  async function cleanupScope() {
    const scope = await ownersScope()
    const { accountId, company } = main.records.cloud114 ?? {}
    if (!company || accountId !== scope.accountId) throw refusal('Open this Google cloud business before reviewing its storage.')
    const requireSame = () => {
      if (main.records.cloud114?.company !== company) throw refusal('Cloud business changed. Review cleanup again.')
    }
    return {
      ...scope,
      company,
      async ask(route: string, value: object = {}) {
        const reply = await scope.ask(route, { company, ...value })
        requireSame()
        return reply
      },
    }
  }

  function requireQuiet({ dataTransferBusy }: CloudAccount) {
    if (workspace.isBusy() || dataTransferBusy()) throw refusal('Finish cloud transfers or a pending invoice before cleanup.')
  }

  return {
    async 'workspace-sync-set'(input) {
      main.requireWrite()
      if (main.workspace.mode === 'usb' || !isOwner(main.user)) {
        throw refusal('Only the business Owner can change cloud storage on the office computer.')
      }
      const mode = oneOf(['local', 'cloud'], fields(input)['mode'])
      if (!hasExactly(input, ['confirm', 'mode']) || input.confirm !== true || !mode)
        throw refusal('Confirm a storage choice for this business.')
      const link = main.records.cloud114
      if (!link && mode === 'cloud') throw refusal('Review publishing this local business through Google first.')
      if (!link || mode === workspace.syncMode()) return main.publicState()
      const requireIdle = (controller?: CloudAccount) => {
        if (workspace.isBusy() || controller?.dataTransferBusy()) {
          throw refusal('Finish the current cloud operation or pending invoice before changing storage.')
        }
      }
      requireIdle()
      const unchanged = main.session()

      /** Asked before the transaction: nobody's save waits for the network. */
      async function confirmed() {
        requireOffered()
        if (isOffline(main)) throw refusal('Allow internet before enabling cloud sync.')
        const controller = await account()
        const reply = await controller.rpc('context', {}, { check: unchanged })
        unchanged()
        if (reply['accountId'] !== link?.accountId) throw refusal('Google session changed.')
        const company = companiesIn(reply['companies']).find(({ id, role }) => id === link?.company && role === 'owner')
        if (!company) throw refusal('Confirm the Google business Owner before enabling sync.')
        requireOldInvoices(main.records, reply)
        return { controller, company }
      }
      const found = mode === 'cloud' ? await confirmed() : undefined

      return main.transaction(async () => {
        unchanged()
        main.requireWrite()
        requireIdle(found?.controller)
        await keepCopy('newer')
        main.changeMetadata(() => (main.profile.syncMode = mode))
        workspace.stop()
        if (found) await workspace.startSync(found.controller, found.company)
        main.notify('state-changed')
        return main.publicState()
      })
    },

    async 'cloud-storage-status'(...given: unknown[]) {
      if (given[0] !== undefined) throw refusal('Storage status accepts no account or allowance fields.')
      const { ask } = await ownersScope()
      return validateStorage(await ask('storage-summary'), isLive() ? 'production' : 'staging')
    },

    async 'cloud-cleanup-review'(input) {
      const isSound =
        hasExactly(input, ['after', 'kind']) &&
        oneOf(['original', 'version'], input.kind) !== undefined &&
        typeof input.after === 'string' &&
        input.after.length <= LONGEST_ID
      if (!isSound) throw refusal('Review a cloud storage page without account fields.')
      const { ask, company } = await cleanupScope()
      const reply = await ask('storage-cleanup-review', { input })
      if (reply['company'] !== company) throw refusal('Cloud cleanup company changed.')
      return validateCleanup(reply)
    },

    async 'cloud-cleanup-run'(input) {
      const isSound =
        hasExactly(input, ['action', 'confirm', 'id', 'kind', 'review']) &&
        input.confirm === true &&
        oneOf(['trash', 'restore', 'purge'], input.action) !== undefined &&
        oneOf(['original', 'version'], input.kind) !== undefined &&
        typeof input.id === 'string' &&
        input.id.length <= LONGEST_ID &&
        isDigest(input.review)
      if (!isSound) throw refusal('Confirm a freshly reviewed cloud cleanup action.')
      const asked = input as CleanupInput
      const { ask, controller, check } = await cleanupScope()
      requireQuiet(controller)
      if (asked.action !== 'restore') {
        await main.transaction(async () => {
          check()
          await keepCopy('conflict')
        })
      }
      const result = validateCleanupResult(await ask('storage-cleanup-apply', { input }), asked)
      main.notify('state-changed')
      return result
    },

    async 'cloud-cleanup-retry'(...given: unknown[]) {
      if (given[0] !== undefined && !(isMembers(given[0]) && Object.keys(given[0]).length === 0)) {
        throw refusal('Cloud deletion retry accepts no account, path or quota fields.')
      }
      const { ask, controller } = await cleanupScope()
      requireQuiet(controller)
      const result = validateRetry(await ask('storage-cleanup-retry'))
      main.notify('state-changed')
      return result
    },
  } satisfies Partial<Handlers>
}
