import { isSaved, type Main } from '../../contract.ts'
import type { Providers } from '../../email/accounts.ts'
import type { ReceiptTray } from '../../evidence/pending-receipt.ts'
import { withStoredHours } from '../../records/documents/changes.ts'
import { fields, oneOf } from '../../records/helpers.ts'
import { can } from '../../records/users/users.ts'
import { type ActionName, actionRule, type FormInput, type Handlers, isAction } from '../../shared/operations/index.ts'
import { isMode, olderMode } from '../../shared/presentation.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import type { PublicState } from '../../shared/state.ts'
import { rules } from '../record-modules.ts'

/** The one way in which the page changes the business records, apart from imports, trash, notes and pictures. */
export function recordChangeHandlers(main: Main, receipts: ReceiptTray & Providers = {}) {
  let busy = false

  // Nothing here waits between the copy and the save, so no other change can come between them.
  function change(action: ActionName, sent: FormInput): PublicState {
    const { records, profile } = main
    const receipt = action === 'expense' || action === 'expense-save' ? receipts.pending : undefined
    receipt?.check(records, sent)

    const copy = main.copy()
    // Records know no services. What the page says about it doesn't count.
    if (action === 'schedule') sent = { ...sent, through: receipts.gmail?.through() }
    const changesLines = action === 'document' || action === 'financial-edit'
    const input = changesLines && !can(main.user, 'workers.manage') ? withStoredHours(copy, sent) : sent
    if (isMode(profile.workspaceMode)) {
      copy.preferences.uiMode = profile.workspaceMode
      copy.mode = olderMode(profile.workspaceMode)
    }
    if (!rules.apply(copy, action, receipt ? { ...input, attachment: receipt.attachment } : input)) {
      throw refusal('Unknown action.')
    }
    // The page asked again, as after a lost answer, and got the first payment back. Without an entry there is nothing to save.
    const isPayment = action === 'payment' || action === 'payment-adjust'
    if (isPayment && copy.activity.length === records.activity.length) return main.publicState()

    if (receipt) {
      const expense = copy.expenses.find(({ id }) => id === input['id']) ?? copy.expenses.at(-1)
      if (expense) receipt.keep(copy, expense)
    }
    const forget = remember(main, action, input, copy)
    const saved = () => {
      if (!receipt) return
      receipts.pending = undefined
      try {
        receipt.saved()
      } catch {
        // The expense is safe. That the import folder still lists its receipt as new is no reason to enter it again.
      }
    }
    try {
      const state = main.commit(copy)
      saved()
      return state
    } catch (error) {
      if (isSaved(error)) saved()
      else forget()
      throw error
    }
  }

  return {
    'record-change'(action, sent) {
      if (typeof action !== 'string' || !isAction(action)) throw refusal('Unknown action.')
      if (actionRule(action).openSession) main.requireOpen()
      else main.requireWrite()
      if (busy) throw refusal('Another save is running.')
      busy = true
      try {
        return action === 'workspace-mode' ? setWorkspaceMode(main, sent) : change(action, { ...fields(sent) })
      } finally {
        busy = false
      }
    },
  } satisfies Partial<Handlers>
}

/** The view mode of this computer. The records follow with the next change that is saved. */
function setWorkspaceMode(main: Main, input: unknown): PublicState {
  const { mode } = fields(input)
  if (!isMode(mode)) throw refusal('Choose a presentation mode.')
  const { profile } = main
  if (mode !== profile.workspaceMode) {
    main.changeMetadata(() => {
      profile.workspaceMode = mode
    })
  }
  return main.publicState()
}

/** What this computer keeps of a change beside the vault. It is saved together with the records; the answer takes it back. */
function remember({ profile, metadata }: Main, action: ActionName, input: FormInput, { language }: BusinessRecords): () => void {
  const { workspaceMode } = profile
  const { locale, visualStyle } = metadata
  if (action === 'presentation' || (action === 'preferences' && input['mode'] !== undefined)) delete profile.workspaceMode
  if (action === 'preferences') metadata.locale = language
  const style = oneOf(['classic', 'modern'], input['visualStyle'])
  if (action === 'appearance' && style) metadata.visualStyle = style
  return () => {
    Object.assign(profile, { workspaceMode })
    Object.assign(metadata, { locale, visualStyle })
  }
}
