// An Admin of somebody else's company works on its copy here only while the account service agrees. It says so for a minute at a time;
// that lies in memory, and neither a clock set back nor another login makes it last. Without it the records can be read, taken out and
// deleted, and nothing else.

import { deletes, isHarmless } from '../records/company/business-lifecycle.ts'
import { failed } from '../google/diagnostics.ts'
import { now, SLOWEST } from '../shared/business-date.ts'
import type { TeamStatus } from '../shared/cloud.ts'
import { type OperationName, rule } from '../shared/operations/index.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import type { Permission } from '../shared/rights.ts'
import type { Reply } from './account.ts'

const LONGEST = 60_000

/** For whom a grant is asked. */
export interface TeamContext {
  /** Differs for every login, business, account and role. */
  identity: string
  accountId: string
  company: string
}

interface GrantOptions {
  /** None where there is nobody to ask for: another role, offline, or no team. */
  context(): TeamContext | undefined
  /** How the service names this installation. */
  installation(): Promise<string>
  ask(company: string): Promise<Reply>
  /** The status is another one than after the last answer. */
  changed?(): void
  /** In milliseconds; nobody can set it. */
  monotonic?(): number
}

export function createGrant({ context, installation, ask, changed, monotonic = () => performance.now() }: GrantOptions) {
  let grant: { identity: string; until: number; expiresAt: string } | undefined
  let denial: { identity: string; code: unknown } | undefined
  /** What was so after the last answer. */
  let told = ''
  let pending: { identity: string; answer: Promise<TeamStatus> } | undefined

  function status(): TeamStatus {
    const identity = context()?.identity
    const common = { kind: 'team-online', onlineOnly: true } as const
    if (grant && grant.identity === identity && monotonic() < grant.until && Date.parse(grant.expiresAt) > now().getTime())
      return { allowed: true, ...common, expires: grant.expiresAt, message: 'Online access to this company only.' }
    const isRevoked = identity !== undefined && denial?.identity === identity && denial.code === 'ACCOUNT114_FORBIDDEN'
    return {
      allowed: false,
      ...common,
      ...(isRevoked && { reason: 'revoked' }),
      expires: null,
      message:
        identity === undefined
          ? 'Company team access needs a current online check. Saved records remain available.'
          : 'Check team access to go on working on this company.',
    }
  }

  async function fetch(asked: TeamContext): Promise<TeamStatus> {
    const { identity, accountId, company } = asked
    try {
      const own = await installation()
      const reply = await ask(company)
      if (context()?.identity !== identity) throw failed('TEAM_CONTEXT_CHANGED')
      const { expiresAt } = reply
      const left = typeof expiresAt === 'string' ? Date.parse(expiresAt) - now().getTime() : 0
      const isSound =
        reply['company'] === company &&
        reply['accountId'] === accountId &&
        reply['sessionInstallation'] === own &&
        reply['role'] === 'admin' &&
        reply['write'] === true &&
        reply['onlineOnly'] === true &&
        left > 0 &&
        left <= LONGEST + SLOWEST
      if (!isSound) throw failed('TEAM_RESPONSE')
      denial = undefined
      grant = { identity, until: monotonic() + Math.min(left, LONGEST), expiresAt: expiresAt as string }
      return status()
    } catch (error) {
      if (context()?.identity === identity) {
        grant = undefined
        denial = { identity, code: (error as { code?: unknown }).code }
      }
      throw error
    }
  }

  function tell() {
    const { allowed, message } = status()
    const next = JSON.stringify([context()?.identity, allowed, message])
    if (next === told) return
    told = next
    changed?.()
  }

  return Object.freeze({
    status,
    /** One request at a time for each identity, however many ask. */
    async refresh(): Promise<TeamStatus> {
      const asked = context()
      if (!asked) throw failed('TEAM_ONLINE_REQUIRED')
      if (pending?.identity === asked.identity) return pending.answer
      // It has run out, and the page may have seen that.
      if (grant && !status().allowed) told = ''
      const mine = { identity: asked.identity, answer: fetch(asked) }
      pending = mine
      try {
        return await mine.answer
      } finally {
        if (pending === mine) pending = undefined
        tell()
      }
    },
  })
}

// ---- What a grant allows

const OPERATIONS: ReadonlySet<OperationName> = new Set([
  'record-change',
  'public-state',
  'workflow-search',
  'cloud-sync-now',
  'cloud-invoice-issue',
  'cloud-publish-preview',
  'cloud-conflict-preview',
  'cloud-conflict-resolve',
  'document-readiness',
  'invoice-guidance-open',
  'invoice-warnings-reset',
  'backup-save',
  'diagnostics-export',
  'cloud-storage-status',
  'storage-folder-open',
  'storage-folder-choose',
  'storage-folder-move',
  'workspace-sync-set',
  'old-invoice-payment',
] satisfies OperationName[])

const RIGHTS: ReadonlySet<Permission | 'login'> = new Set([
  'invoices.view',
  'invoices.create',
  'invoices.edit',
  'invoices.void',
  'clients.view',
  'clients.edit',
  'clients.delete',
  'clients.manage',
  'clients.export',
  'clients.import',
  'workers.view',
  'workers.manage',
  'jobs.view',
  'jobs.manage',
  'expenses.view',
  'expenses.manage',
  'reports.view',
  'tax.view',
  'bank.import',
  'accountant.export',
  'audit.view',
  'notes.manage',
] satisfies Permission[])

/** Whether an operation belongs to the company, and not to this computer, its users or its settings. */
export function permits(name: OperationName): boolean {
  const { right } = rule(name)
  return OPERATIONS.has(name) || name.startsWith('source-') || [right ?? []].flat().some(one => RIGHTS.has(one))
}

/** They are harmless to an archived business, and yet change more than how things look. */
const CHANGING: ReadonlySet<OperationName> = new Set([
  'business-status-set',
  'business-rename',
  'password-change',
  'recovery-key-export',
  'history-clear-view',
  'backup-location-choose',
  'storage-folder-choose',
  'storage-folder-move',
  'cloud-cleanup-run',
  'cloud-cleanup-retry',
] satisfies OperationName[])

const isReading = (name: OperationName, args: readonly unknown[]) => deletes(name, args) || (isHarmless(name, args) && !CHANGING.has(name))

/** Refuses what an Admin of somebody else's company may not do now. */
export function requireTeam(name: OperationName, args: readonly unknown[], { allowed, reason }: TeamStatus): void {
  if (isReading(name, args)) return
  if (reason === 'revoked') throw codedRefusal('TEAM_ACCESS_REVOKED', 'Company access has been revoked.')
  if (!permits(name)) throw refusal('Team access covers the records of this company. Its Owner looks after everything else.')
  if (!allowed) throw codedRefusal('TEAM_ONLINE_REQUIRED', 'Company team access needs a current online check.')
}
