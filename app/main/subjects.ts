import * as activity from '../activity/join.ts'
import * as bank from '../bank/join.ts'
import type { Carrier } from '../carrier.ts'
import * as clients from '../clients/join.ts'
import type { AccountService } from '../cloud/entry.ts'
import * as cloud from '../cloud/join.ts'
import type { Main } from '../contract.ts'
import type { Providers } from '../email/accounts.ts'
import * as email from '../email/join.ts'
import * as evidence from '../evidence/join.ts'
import type { ReceiptTray } from '../evidence/pending-receipt.ts'
import * as google from '../google/join.ts'
import type { Accounts } from '../google/join.ts'
import * as help from '../help/join.ts'
import type { Host } from '../host/host.ts'
import * as notebook from '../notebook/join.ts'
import * as oldInvoices from '../old-invoices/join.ts'
import * as privacy from '../privacy/join.ts'
import type { Handlers } from '../shared/operations/index.ts'
import * as storage from '../storage/join.ts'
import * as staff from '../staff/join.ts'
import * as tax from '../tax/join.ts'
import * as trash from '../trash/join.ts'
import * as travel from '../travel/join.ts'
import * as updates from '../updates/join.ts'
import type { OwnRelease } from '../updates/join.ts'
import * as workflow from '../workflow/join.ts'

// Where work is done one after another, it is done in this order: rates rise before an e-mail goes out, and the cloud comes last.
const subjects = [
  staff,
  google,
  email,
  notebook,
  trash,
  activity,
  workflow,
  bank,
  clients,
  evidence,
  oldInvoices,
  tax,
  storage,
  travel,
  updates,
  privacy,
  help,
  cloud,
]

/**
 * What subjects are handed: those that carry a whole business get the means for it. And what they hand each other: an original that was
 * chosen for an expense waits here until the expense is saved, and whoever brings an account that sends letters puts it here, with what
 * forgets it.
 */
export type Handed = ReceiptTray & Providers & Accounts & { carrier: Carrier; release: OwnRelease; service(): AccountService }

export const join = (main: Main, host: Host, handed: Handed): Partial<Handlers>[] =>
  subjects.map(subject => subject.join(main, host, handed))
