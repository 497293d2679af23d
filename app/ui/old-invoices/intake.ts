// What is under way with a folder or an archive of old invoices. It outlives the dialog: the check goes on, and what was chosen waits.
import type { CommitResult, FolderCommitItem, FolderResults } from '../../shared/folder-import.ts'
import type { Pence } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'
import { mayEnter } from './entry.ts'

/** The dialog in which a folder, an archive or a single file is taken over. */
export const IMPORT = 'invoice-migration'

/** An invoice that somebody has looked at, on its way into the records. */
export interface Reviewed extends FolderCommitItem {
  name: string
  /** Its VAT isn't stated, and somebody has accepted its printed total. */
  acceptsVAT: boolean
}

/** It waits in the list. `size` is that of its file, in bytes. */
export interface Waiting extends Reviewed {
  size: number
}

/** What was chosen for an invoice that is ready. Without a word it is saved, and nobody knows whether it is paid. */
export interface Choice {
  digest: string
  isSelected: boolean
  openingAmount: string
}

interface Saved {
  invoices: number
  totalPence: Pence
  clients: number
  duplicates: number
  /** By which they can be taken back. */
  batches: { id: string; count: number }[]
}

export interface Intake {
  results: FolderResults | null
  /** The main side doesn't tell any more how the check stands. */
  isLost: boolean
  /** Whether new files are looked for without being asked. */
  watch: boolean
  /** The check whose printed totals were accepted although no VAT is stated. */
  vatAcceptedFor: string | undefined
  /** The clients picked for printed customers, until they are confirmed. */
  picks: Map<string, string>
  choices: Map<string, Choice>
  reviewed: Waiting[]
  saving: { done: number; total: number; isStopped: boolean } | null
  /** What came of the last saving, and what stopped it. */
  saved: Saved | null
  failure: string
  /** Whoever asks for news. A newer one takes the place of the last. */
  follower: symbol | null
  /** The records that the results were compared with. */
  comparedWith: unknown
}

const fresh = (): Intake => ({
  results: null,
  isLost: false,
  watch: true,
  vatAcceptedFor: undefined,
  picks: new Map(),
  choices: new Map(),
  reviewed: [],
  saving: null,
  saved: null,
  failure: '',
  follower: null,
  comparedWith: null,
})

let kept: { scope: string; intake: Intake } | undefined

/** Of this business and its user. Who compares it after a wait also knows whether they are still there. */
export function intakeOf({ currentAccessScope }: Pick<UxContext, 'currentAccessScope'>): Intake {
  const scope = currentAccessScope()
  if (kept?.scope !== scope) kept = { scope, intake: fresh() }
  return kept.intake
}

export function forget() {
  if (kept) kept.intake.follower = null
  kept = undefined
  resumedFor = ''
}

/** What somebody has reviewed or said of an invoice, and not saved yet. */
export const hasUnsaved = ({ reviewed, choices }: Intake) =>
  reviewed.length > 0 || choices.values().some(({ isSelected, openingAmount }) => isSelected && openingAmount !== '')

/** Moves the focus there, if that is on the screen. */
export function goOn(selector: string): boolean {
  const found = document.querySelector<HTMLElement>(`#modalroot ${selector}`)
  found?.focus()
  return found !== null
}

const repaint = ({ refreshModal }: UxContext) => void refreshModal({}, IMPORT)

export interface View {
  page?: number
  customerOnly?: boolean
  customerGroupPage?: number
}

/** The page of the results that is shown, but for what is to change. */
function read({ call, state }: UxContext, { results }: Intake, view: View = {}) {
  const { page = 0, customerOnly = false, customerGroupPage = 0 } = results ?? {}
  return call('folder-results-page', { businessId: state.business.id, page, customerOnly, customerGroupPage, ...view })
}

function show(ux: UxContext, intake: Intake, results: FolderResults) {
  Object.assign(intake, { results, isLost: false, comparedWith: ux.D() })
  repaint(ux)
}

/** Shows another page or filter, or the same one as it is now. */
export async function look(ux: UxContext, view?: View) {
  const intake = intakeOf(ux)
  const results = await read(ux, intake, view)
  if (results && intakeOf(ux) === intake) show(ux, intake, results)
}

/** A change has answered with the first page of the results. Whoever is on another one stays there. */
export async function renew(ux: UxContext, first: FolderResults) {
  const intake = intakeOf(ux)
  const { page, customerOnly, customerGroupPage } = intake.results ?? {}
  if (page || customerOnly || customerGroupPage) await look(ux)
  else show(ux, intake, first)
}

/** The records have changed since the results were read, in a dialog that lay over them: more may be ready now, or less. */
export function keepCurrent(ux: UxContext) {
  const intake = intakeOf(ux)
  if (!intake.results || intake.saving || intake.comparedWith === ux.D()) return
  intake.comparedWith = ux.D()
  look(ux).catch(() => {})
}

// ---- The check

/** For whom new files were looked for already. */
let resumedFor = ''

/** Whoever has just come in finds a folder that is kept an eye on checked again, without having asked for it. */
export function resume(ux: UxContext) {
  const { state, call, currentAccessScope } = ux
  const scope = mayEnter(ux) && !state.businessLifecycle.archived ? currentAccessScope() : ''
  if (scope === resumedFor) return
  resumedFor = scope
  if (!scope) return
  const input = { businessId: state.business.id, choose: false, background: true, invoicesOnly: true } as const
  call('folder-scan-start', input).catch(() => {})
}

/**
 * Begins a check, or joins the one that runs. `choose`: true asks for a folder, "archive" for an archive, "folder" takes the remembered
 * folder again. Without that and without `watch` it happens by itself, and nobody wants to hear of a failure.
 */
export async function start(ux: UxContext, choose: boolean | 'archive' | 'folder', { watch }: { watch?: boolean } = {}) {
  const { T, state, notify } = ux
  const intake = intakeOf(ux)
  const isAsked = choose !== false || watch !== undefined
  const turn = Symbol('start')
  intake.follower = turn
  const isCurrent = () => intakeOf(ux) === intake && intake.follower === turn
  try {
    const input = { businessId: state.business.id, choose, invoicesOnly: true, ...(watch !== undefined && { watch }) } as const
    const answer = await ux.call('folder-scan-start', input)
    if (!isCurrent()) return
    if (answer === null) {
      if (choose === 'folder' || (choose === false && isAsked)) notify(T('Choose an import folder first.'))
    } else if (answer.status === 'chooseSubfolder') {
      if (isAsked) notify(T('Choose a specific folder inside the drive.'))
    } else {
      const isSame = answer.watchId === intake.results?.watchId
      if (choose !== false && !isSame) {
        Object.assign(intake, { saved: null, failure: '' })
        intake.picks.clear()
        intake.choices.clear()
      }
      if (answer.source === 'folder') intake.watch = answer.watchEnabled
      // Whoever comes back finds the page that they left.
      const view = isSame ? await read(ux, intake).catch(() => null) : null
      if (!isCurrent()) return
      show(ux, intake, view ?? answer)
    }
  } catch (error) {
    if (!isCurrent()) return
    intake.isLost = true
    repaint(ux)
    if (isAsked) throw error
  } finally {
    if (isCurrent()) void follow(ux, intake)
  }
}

/** Ends the check. What it has found stays, and the next check goes on from there. */
export async function stop(ux: UxContext) {
  const intake = intakeOf(ux)
  const results = await ux.call('folder-scan-stop', { businessId: ux.state.business.id })
  if (results && intakeOf(ux) === intake) show(ux, intake, results)
}

const PATIENCE = 3
const wait = (ms: number) => new Promise(done => setTimeout(done, ms))

/** Shows what the check finds, for as long as it runs or waits for new files, and the dialog is open. */
async function follow(ux: UxContext, intake: Intake) {
  const turn = Symbol('follower')
  intake.follower = turn
  const isFollowed = () => intakeOf(ux) === intake && intake.follower === turn
  let failures = 0
  while (failures < PATIENCE) {
    const { results } = intake
    if (results?.status !== 'scanning' && !results?.watching) return
    await wait(failures > 0 ? 1800 : 1200)
    if (!isFollowed()) return
    try {
      const next = (await hasNews(ux, intake)) ? await read(ux, intake) : results
      // A button that is being pressed would be drawn anew, and miss its click.
      while (document.querySelector('#modalroot button:active')) await wait(50)
      if (!isFollowed()) return
      if (!next) throw new Error('No check is open.')
      failures = 0
      // Somebody may have turned the page meanwhile.
      if (next !== results && intake.results === results) show(ux, intake, next)
    } catch {
      failures++
    }
  }
  if (!isFollowed()) return
  intake.isLost = true
  repaint(ux)
}

async function hasNews({ call, state }: UxContext, { results, isLost }: Intake): Promise<boolean> {
  if (results?.status === 'scanning' || isLost) return true
  const monitor = await call('folder-scan-status', { businessId: state.business.id })
  return !monitor?.watching || monitor.watchId !== results?.watchId
}

/** The dialog closes. The check goes on; what is being saved stops after the invoices that are on their way. */
export function leave(ux: UxContext) {
  const intake = intakeOf(ux)
  intake.follower = null
  stopSaving(intake)
}

// ---- Saving

export function stopSaving({ saving }: Intake) {
  if (saving) saving.isStopped = true
}

function add(intake: Intake, { saved, invoiceTotalPence, batchId }: CommitResult) {
  const { invoices, totalPence, clients, duplicates, batches } = intake.saved ?? {
    invoices: 0,
    totalPence: 0,
    clients: 0,
    duplicates: 0,
    batches: [],
  }
  intake.saved = {
    invoices: invoices + saved.invoices,
    totalPence: totalPence + invoiceTotalPence,
    clients: clients + saved.clients,
    duplicates: duplicates + saved.duplicates,
    batches: batchId === null ? batches : [...batches, { id: batchId, count: saved.invoices }],
  }
}

interface Failed extends Error {
  folderItemId?: string
}

/** Names the file that a failure is about. */
function reason({ message, folderItemId }: Failed, items: readonly Reviewed[]) {
  const name = items.find(({ id }) => id === folderItemId)?.name
  return name === undefined || message.includes(name) ? message : `${name} · ${message}`
}

/**
 * Saves invoices group by group: each group as a whole or not at all. What is saved stays, whatever becomes of the next group. True if
 * all went well.
 */
export async function save(
  ux: UxContext,
  groups: readonly (readonly Reviewed[])[],
  { total, watchId }: { total: number; watchId?: string | undefined },
): Promise<boolean> {
  const intake = intakeOf(ux)
  const saving = { done: 0, total, isStopped: false }
  Object.assign(intake, { saving, saved: null, failure: '' })
  ux.refreshModal({})
  let group: readonly Reviewed[] = []
  try {
    for (group of groups) {
      if (intakeOf(ux) !== intake || saving.isStopped) break
      const items = group.map(({ id, digest, kind, values }) => ({ id, digest, kind, values }))
      const acceptsVAT = group.some(item => item.acceptsVAT)
      const reply = await ux.call('folder-save', {
        businessId: ux.state.business.id,
        confirm: true,
        items,
        ...(watchId !== undefined && { watchId }),
        ...(acceptsVAT && { acceptUnspecifiedVAT: true }),
      })
      if (intakeOf(ux) !== intake) return false
      ux.receive(reply.state)
      add(intake, reply)
      saving.done += group.length
      const done = new Set(group.map(({ id }) => id))
      for (const id of done) intake.choices.delete(id)
      intake.reviewed = intake.reviewed.filter(({ id }) => !done.has(id))
      ux.refreshModal({})
    }
  } catch (error) {
    intake.failure = reason(error as Failed, group)
  }
  if (intakeOf(ux) !== intake) return false
  intake.saving = null
  await look(ux).catch(() => {
    intake.isLost = true
  })
  if (intakeOf(ux) !== intake) return false
  ux.refreshModal({})
  return !intake.failure
}
