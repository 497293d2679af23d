import type { Main } from '../contract.ts'
import { archived } from '../records/company/business-lifecycle.ts'
import { fields } from '../records/helpers.ts'
import { refusal } from '../shared/refusal.ts'

/** What the page sent about old invoices of the business that it shows, and a check for after every wait. */
export function scope<K extends string>(main: Main, sent: unknown, names: readonly K[]) {
  const input = fields(sent) as Readonly<Record<K | 'businessId', unknown>>
  const known = new Set<string>(['businessId', ...names])
  if (Object.keys(input).some(name => !known.has(name)) || input.businessId !== main.profile.id) {
    throw refusal('Reopen the old invoice in the selected company.')
  }
  return { input, unchanged: main.session('The company or session changed. Open the old invoice again.') }
}

/** Whether the business lives on this computer alone: what others have copies of can't be changed back. */
export const isLocalOffice = ({ records, profile, workspace }: Pick<Main, 'records' | 'profile' | 'workspace'>): boolean =>
  workspace.mode === 'installed' &&
  !records.cloud114 &&
  !records.sync99 &&
  !records.cloudPublish116 &&
  !records.travelContext &&
  !records.travelState?.active &&
  !archived(records, profile)

type Open = Pick<Main, 'records' | 'profile'>

/** Documents from a folder are only saved where the records are kept on this computer. */
export const savesLocally = ({ records: { cloud114, sync99 }, profile }: Open): boolean =>
  cloud114 ? profile.syncMode === 'local' : !sync99

export function requireLocal(main: Open): void {
  if (!savesLocally(main)) throw refusal('Choose a local company to save documents from an import folder.')
}
