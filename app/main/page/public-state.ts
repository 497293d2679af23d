import { basename, dirname } from 'node:path'
import { summary } from '../../records/company/business-lifecycle.ts'
import { overview } from '../../records/figures/overview.ts'
import { can, isOwnerOrAdmin } from '../../records/users/users.ts'
import { savedView } from '../../records/work/work.ts'
import { list } from '../../evidence/evidence.ts'
import { isLocalOffice } from '../../old-invoices/scope.ts'
import { accepted, VERSION } from '../../privacy/legal.ts'
import { today } from '../../shared/business-date.ts'
import type { User } from '../../shared/records.ts'
import { documentPolicy } from '../../shared/document-policy.ts'
import type { DashboardOverview, FullState, ProjectedRecords, PublicState, ServiceState } from '../../shared/state.ts'
import type { SoleReports } from '../../shared/tax-figures.ts'
import { addWorkerFigures } from '../../staff/projection.ts'
import * as profiles from '../../vault/profiles.ts'
import { redact } from '../../rights/redact.ts'
import { homeEstimate } from '../../tax/projection.ts'
import { reports } from '../../tax/sole-summary.ts'
import { summary as travelSummary } from '../../travel/trip.ts'
import { addSummaries } from '../../workflow/projection.ts'
import { performanceOf } from '../saving/commit.ts'
import { identityOf, requireOpen } from '../session/gates.ts'
import { activeProfile, currentUser, type ProcessState, type Session, vault } from '../process.ts'
import { projectRecords } from './projected-records.ts'
import { googleWelcome, releaseFor, version } from '../release.ts'
import * as stateProjection from './state-projection.ts'
import { storageSafety } from '../saving/vault-file.ts'

interface Projection {
  data: ProjectedRecords
  overview: DashboardOverview
  soleReports: SoleReports | null
}

const NOTHING: ServiceState = {
  emailDelivery: null,
  gmailConnected: false,
  cloudSync: false,
  cloudAccount: null,
  cloudStatus: null,
  teamStatus: null,
}

/** The open business as the page gets it: what the signed-in user may see, and no more. */
export function publicStates(state: ProcessState) {
  const cache = stateProjection.create<Projection>()
  const services: { [K in keyof ServiceState]?: () => ServiceState[K] } = {}

  function share<K extends keyof ServiceState>(name: K, read: () => ServiceState[K]): void {
    if (services[name]) throw new Error(`Two services share ${name}.`)
    Object.assign(services, { [name]: read })
  }

  /** Failures of a service are no reason not to show the records. */
  function shared<K extends keyof ServiceState>(name: K): ServiceState[K] {
    try {
      return services[name]?.() ?? NOTHING[name]
    } catch {
      return NOTHING[name]
    }
  }

  function read(): PublicState {
    requireOpen(state, { activity: false })
    const session = state.session as Session
    const user = currentUser(state) as User
    const { db } = session
    const { meta } = state
    const profile = activeProfile(state)
    const times = state.stateReadMetrics.begin()
    try {
      const day = today()
      const key = [day, profile.workspaceMode ?? '', meta.visualStyle ?? '', profile.historyView?.hash ?? ''].join('|')
      const projection = cache.get(db, key, () => {
        const figures = overview(db, day)
        const work = savedView(db)
        const data = projectRecords(db, profile, meta)
        addSummaries(data, db, day, figures, work)
        addWorkerFigures(data, db, day, work)
        if (data.actionCentre) data.actionCentre = { ...data.actionCentre, ...homeEstimate(db) }
        return { data, overview: figures, soleReports: reports(db) }
      })
      times.mark('projectionAndSummaries')
      const safety = storageSafety(state)
      times.mark('storageInspection')

      const hasAccount = db.cloud114 !== undefined || (profile.authMode === 'google' && profile.googleLocal === true)
      const opensWithGoogle = hasAccount && state.workspace.mode === 'installed'
      const full: FullState = {
        data: { ...projection.data },
        legal: { version: VERSION, accepted: accepted(meta), reviewRequired: true },
        appVersion: version,
        travel: travelSummary(db),
        workspace: { ...state.workspace, storage: storage(state, user) },
        storageSafety: safety,
        soleReports: projection.soleReports,
        business: profile,
        businesses: profiles.listed(meta, state.folder),
        overview: projection.overview,
        googleWelcome: googleWelcome(state),
        emailSession: state.sessionEpoch,
        emailDelivery: shared('emailDelivery'),
        gmailConnected: shared('gmailConnected'),
        cloudSync: shared('cloudSync'),
        authMode: opensWithGoogle ? 'google' : 'local',
        cloudAccount: shared('cloudAccount'),
        cloudStatus: shared('cloudStatus'),
        teamStatus: shared('teamStatus'),
        statementImport: documentPolicy.automaticBankImport,
        offlineConfigured: opensWithGoogle && profile.offlineConfigured === true,
        releaseEnvironment: releaseFor(state).environment,
        businessLifecycle: summary(db, profile, meta.profiles),
        recoveryPending: session.pendingRecovery !== undefined || profile.recoveryExportRequired === true,
        recoveryAvailable: true,
        serial: db.installationId,
      }
      const shown: PublicState = Object.assign(redact(full, user, list), {
        sensitiveActionUsesGoogle: usesAccount(state, user),
        canMarkOldInvoiceUnpaid: canMarkOldInvoiceUnpaid(state, user),
      })
      times.mark('redactionAndStatus')
      times.finish(true)
      if (can(user, 'settings.manage')) shown.storageSafety.performance = performanceOf(state)
      return shown
    } catch (error) {
      times.finish(false)
      throw error
    }
  }

  return {
    publicState: read,
    share,
    /** For changes that neither the records nor the settings in the key tell of. */
    forgetProjection: cache.clear,
  }
}

/** Whether an account is asked where others type their password; nobody else has anything sensitive to do. */
function usesAccount(state: ProcessState, user: User): boolean {
  try {
    return isOwnerOrAdmin(user) && (can(user, 'audit.view') || can(user, 'backup.manage')) && identityOf(state) !== undefined
  } catch {
    return false
  }
}

function storage(state: ProcessState, user: User): PublicState['workspace']['storage'] {
  const { id, label, storageLocations = [], storageLocationId, syncMode } = activeProfile(state)
  const cloudLinked = state.session?.db.cloud114 !== undefined
  const kept = { syncMode: cloudLinked && syncMode !== 'local' ? 'cloud' : 'local', cloudLinked } as const
  if (!can(user, 'settings.manage')) return kept
  const file = vault(state)
  const standard = profiles.file({ ...state.meta, profiles: [{ id, label }] }, state.folder, id)
  const others = storageLocations.filter(location => location.id !== storageLocationId)
  return {
    ...kept,
    folder: dirname(file),
    vaultName: basename(file),
    encrypted: true,
    automatic: storageLocationId === undefined,
    retainedFolders: [...(file === standard ? [] : [dirname(standard)]), ...others.map(({ folder }) => folder)],
  }
}

const canMarkOldInvoiceUnpaid = (state: ProcessState, user: User) =>
  state.session !== undefined &&
  isLocalOffice({ records: state.session.db, profile: activeProfile(state), workspace: state.workspace }) &&
  (['clients.view', 'invoices.view', 'invoices.edit', 'payments.record'] as const).every(right => can(user, right))
