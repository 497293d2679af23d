import * as activity from '../activity/join.ts'
import * as bank from '../bank/join.ts'
import * as clients from '../clients/join.ts'
import * as cloud from '../cloud/join.ts'
import type { Main } from '../contract.ts'
import * as email from '../email/join.ts'
import * as evidence from '../evidence/join.ts'
import type { ReceiptTray } from '../evidence/pending-receipt.ts'
import * as google from '../google/join.ts'
import * as help from '../help/join.ts'
import type { Host } from '../host/host.ts'
import * as notebook from '../notebook/join.ts'
import * as oldInvoices from '../old-invoices/join.ts'
import * as privacy from '../privacy/join.ts'
import type { Handlers } from '../shared/operations/index.ts'
import * as staff from '../staff/join.ts'
import * as tax from '../tax/join.ts'
import * as trash from '../trash/join.ts'
import * as travel from '../travel/join.ts'
import * as updates from '../updates/join.ts'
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
  travel,
  updates,
  privacy,
  help,
  cloud,
]

/** `receipts`: an original that was chosen for an expense waits there until the expense is saved. */
export const join = (main: Main, host: Host, receipts: ReceiptTray): Partial<Handlers>[] =>
  subjects.map(subject => subject.join(main, host, receipts))
