import manifest from '../../package.json' with { type: 'json' }
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { openInstructions } from '../online.ts'
import type { SyncStatus } from '../shared/cloud.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { supportAddress, website } from '../shared/product.ts'
import { refusal } from '../shared/refusal.ts'
import { NEWEST } from '../shared/tax-year.ts'

interface Handed {
  /** Of a running sync. */
  engineStatus?(): SyncStatus | undefined
}

export const join = (main: Main, host: Host, handed: Handed = {}): Partial<Handlers> => ({
  async 'product-site-open'(...given: unknown[]) {
    main.requireOpen()
    if (given.some(argument => argument !== undefined)) throw refusal('Website destination is fixed.')
    return await openInstructions(main, host, website)
  },

  async 'support-draft-open'() {
    const subject = 'ZRN Pane — problem report'
    await host.openAddress(
      `mailto:${supportAddress}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(problemReport(host))}`,
    )
    return true
  },

  async 'diagnostics-export'() {
    main.requireOpen()
    const report = JSON.stringify({ ...diagnostics(main, host), ...syncReport(handed.engineStatus?.()) }, null, 2)
    const { canceled, filePath } = await main.saveFile({
      defaultPath: 'ZRNPane-diagnostics.json',
      filters: [{ name: 'JSON', extensions: ['json'] }],
    })
    if (canceled || !filePath) return false
    await main.exportFile(filePath, report)
    return true
  },
})

const problemReport = ({ platform, versions }: Host) =>
  [
    `ZRN Pane ${manifest.version}`,
    `Operating system: ${platform} ${versions.system}`,
    '',
    'Steps to reproduce:',
    '',
    'Expected result:',
    '',
    'Actual result:',
    '',
    'Please remove personal data from any screenshot before attaching it.',
  ].join('\n')

/** What helps to find a fault and tells nothing of the business: no names, no amounts, no paths. */
function diagnostics({ records }: Main, { platform, versions }: Host) {
  const { offline, background } = records.preferences
  return {
    product: 'ZRN Pane',
    version: manifest.version,
    platform,
    osRelease: versions.system,
    hostVersion: versions.host,
    runtimeVersion: versions.runtime,
    schemaRevision: records.schemaRevision,
    taxRulesYear: NEWEST.year,
    offline,
    background,
    includesBusinessData: false,
  }
}

const CODES: ReadonlySet<string | null> = new Set([
  'SYNC_NETWORK',
  'SYNC_TIMEOUT',
  'SYNC_RESPONSE',
  'SYNC_RATE_LIMIT',
  'SYNC_SESSION_REQUIRED',
  'SYNC_SESSION_EXPIRED',
  'SYNC_FORBIDDEN',
  'SYNC_CONFLICT',
  'SYNC_LOCAL_SAVE_FAILED',
  'SYNC_INVALID_BUSINESS_DATA',
  'SYNC_OBJECT_MANIFEST',
  'SYNC_OPERATION_REUSE',
  'SYNC_SERVICE_UNAVAILABLE',
  'SYNC_OBJECT_INTEGRITY',
  'SYNC_OBJECT_UPGRADE_REQUIRED',
  'SYNC_STORAGE_UNAVAILABLE',
  'SYNC_STORAGE_INTEGRITY',
  'SYNC_STORAGE_PROVIDER_UNAVAILABLE',
  'SYNC_STORAGE_PROVIDER_REVIEW',
  'SYNC_STORAGE_SCAN_UNAVAILABLE',
  'SYNC_STORAGE_QUARANTINED',
  'SYNC_STORAGE_QUOTA',
  'SYNC_QUOTA',
])

/** How the sync of a cloud company stands. Only codes that are known to say nothing else. */
const syncReport = (sync: SyncStatus | undefined) =>
  sync && { cloudSync: { status: sync.status, code: CODES.has(sync.error) ? sync.error : null } }
