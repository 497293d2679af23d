// A business that changes its legal form goes on as a new one. The old one keeps its history, and can be archived and opened again.

import { randomBytes } from 'node:crypto'
import { isSaved, type Main } from '../../contract.ts'
import { append } from '../../records/activity/audit.ts'
import { archived, businessType, setStatus } from '../../records/company/business-lifecycle.ts'
import { counts, options, prepare } from '../../records/company/transition.ts'
import { counters } from '../../records/documents/number-marks.ts'
import { fields, id } from '../../records/helpers.ts'
import { isOwner } from '../../records/users/users.ts'
import { lookFirst } from '../../look-first.ts'
import { run } from '../../request.ts'
import type { BusinessProfile } from '../../shared/installation.ts'
import type { Handlers } from '../../shared/operations/index.ts'
import type { BusinessRecords, User } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { TransitionOptions, TransitionResult } from '../../shared/transition.ts'
import { atomic } from '../../vault/durable-write.ts'
import { slot } from '../../vault/key-slots.ts'
import { restoreRecords } from '../../vault/originals/copies.ts'
import { realPlace } from '../../vault/originals/plain-path.ts'
import * as profiles from '../../vault/profiles.ts'
import { recoveryToken, wrapRecovery } from '../../vault/recovery-key.ts'
import { sealVault } from '../../vault/seal.ts'
import { markKnown } from '../../vault/storage-inspection.ts'
import type { ProcessState } from '../process.ts'
import { rules } from '../record-modules.ts'
import { changeOnlyMeta, saveMeta } from '../saving/metadata.ts'
import { getsStore } from '../saving/originals.ts'
import { verifyVaultBytes } from '../saving/vault-file.ts'

export function transitionHandlers(main: Main, state: ProcessState) {
  const review = lookFirst<TransitionOptions>(main, {
    minutes: 10,
    changed: 'Business records or transition choices changed. Review the transition again.',
  })

  function requireOwner() {
    main.requireWrite()
    if (!isOwner(main.user)) throw refusal('Only the business Owner can change business structure or archive history.')
    if (state.workspace.mode === 'usb') throw refusal('Return to the installed office program to change business structure.')
    // The list of businesses must take the new one up, and it stays as it is until somebody has looked at it.
    if (state.metadataFault) throw state.metadataFault
  }

  return {
    'business-transition-preview'(input) {
      requireOwner()
      const chosen = options(input)
      const { records, profile } = main
      const isTaken = (label: string) => profiles.isLabelTaken(state.meta.profiles, label)
      // The same company keeps its name, and the list has to tell both apart.
      const goesOn = chosen.businessType === businessType(records) && fields(input)['label'] === undefined
      if (goesOn) chosen.label = profiles.freeName(chosen.label, isTaken)
      if (isTaken(chosen.label)) throw refusal('This business label is already used.')
      const token = review.show(chosen)
      const { label: newLabel, businessType: type, effectiveDate, archiveSource } = chosen
      return { token, sourceLabel: profile.label, newLabel, businessType: type, effectiveDate, archiveSource, ...counts(records, chosen) }
    },

    async 'business-transition-confirm'(input) {
      requireOwner()
      const { token, password, confirm } = fields(input)
      const { what: chosen } = review.confirmed(confirm === true && token)
      const result = await create(main, state, chosen, password)
      review.forget()
      return result
    },

    'business-status-set'(input) {
      if (state.workspace.mode === 'usb') throw refusal('Archive or reopen this business in the installed office program.')
      const { archived, confirm } = fields(input)
      if (confirm !== true || typeof archived !== 'boolean') throw refusal('Confirm Archive or Reopen.')
      main.requireWrite()
      const { profile } = main
      const { status } = profile
      const copy = setStatus(main.copy(), archived)
      append(copy, archived ? 'Archived business history' : 'Reopened business history', {
        entityType: 'business',
        entityId: copy.installationId,
        source: 'business-lifecycle',
      })
      profile.status = archived ? 'archived' : 'active'
      try {
        return main.commit(copy)
      } catch (error) {
        if (isSaved(error)) throw error
        if (status) profile.status = status
        else delete profile.status
        throw error
      }
    },
  } satisfies Partial<Handlers>
}

/** Writes the new business whole before anybody hears of it, and only then archives the old one. */
async function create(main: Main, state: ProcessState, chosen: TransitionOptions, password: unknown): Promise<TransitionResult> {
  const source = main.profile
  const copied = counts(main.records, chosen)
  // A list of its own: the real one gets the new business when its records are safe.
  const list = structuredClone(state.meta)
  const profile = profiles.add(list, state.folder, chosen.label)
  await write(
    main,
    state,
    profiles.file(list, state.folder, profile.id),
    prepare(rules, main.copy(), chosen, { sourceProfileId: source.id }),
    password,
  )

  const goesOn = chosen.businessType === businessType(main.records)
  if (goesOn) source.company ??= id()
  const metadataNeedsReview = !enlist(state, {
    ...profile,
    businessType: chosen.businessType,
    status: 'active',
    vaultCreated: true,
    recoveryExportRequired: true,
    predecessorId: source.id,
    ...(goesOn && source.company && { company: source.company }),
    effectiveDate: chosen.effectiveDate,
    // Chosen for this computer, it may not stand in the records yet.
    ...(source.workspaceMode && { workspaceMode: source.workspaceMode }),
  })
  const archiveNeedsReview = chosen.archiveSource && !metadataNeedsReview && !archive(main, state, source)
  return {
    created: true,
    profileId: profile.id,
    copied,
    archivedSource: archived(main.records, main.profile),
    archiveNeedsReview,
    metadataNeedsReview,
    sameLocalPassword: true,
    recoveryKeyNeedsExport: true,
    state: main.publicState(),
  }
}

async function write(main: Main, state: ProcessState, file: string, records: BusinessRecords, password: unknown): Promise<void> {
  const key = randomBytes(32)
  try {
    const { name } = main.user
    const owner: User = { id: id(), name, role: 'Owner', active: true, permissions: [] }
    owner.slot = await slot(owner.id, name, password, key, records.installationId)
    records.access.users.push(owner)
    run(owner, state.sessionEpoch, () =>
      append(records, 'Created separate legal business', {
        entityType: 'business',
        entityId: records.installationId,
        source: 'business-transition',
        reason: 'Original financial history is kept in its original business',
      }),
    )
    // Nobody sees this recovery key. The first thing that the new business asks for is to save one.
    const recovery = wrapRecovery(key, recoveryToken(), records.installationId)
    const salt = randomBytes(16).toString('base64')
    const makeStore = () => restoreRecords({ destination: realPlace(file), key, records, credentials: { salt, recovery } }, rules)
    if (!state.keepsOriginals || !getsStore(makeStore)) {
      atomic(file, sealVault(records, key, salt, recovery), { validate: bytes => verifyVaultBytes(state, bytes, key) })
    }
    markKnown(file, records.installationId, records.schemaRevision)
  } finally {
    key.fill(0)
  }
}

/** Adds a business to the list. Where that can't be saved, the next start finds the business by its folder. */
function enlist(state: ProcessState, profile: BusinessProfile): boolean {
  state.meta.profiles.push(profile)
  counters(state.meta, profile.id)
  try {
    saveMeta(state)
    return true
  } catch {
    state.metadataStatus = 'needs-review'
    state.metadataFault = refusal(
      'The new encrypted business was saved. Restart to recover its business selector entry if metadata could not be saved.',
    )
    return false
  }
}

function archive(main: Main, state: ProcessState, source: BusinessProfile): boolean {
  try {
    const copy = setStatus(main.copy(), true)
    append(copy, 'Archived business after legal transition', {
      entityType: 'business',
      entityId: copy.installationId,
      source: 'business-transition',
    })
    main.commit(copy)
    changeOnlyMeta(state, () => {
      source.status = 'archived'
    })
    return true
  } catch {
    return false
  }
}
