// Every rule of the records, in its place. All subjects stand here: what a subject adds goes into its own file.
import * as bank from '../bank/rules.ts'
import * as clients from '../clients/rules.ts'
import * as cloud from '../cloud/rules.ts'
import * as email from '../email/rules.ts'
import * as evidence from '../evidence/rules.ts'
import * as notebook from '../notebook/rules.ts'
import * as oldInvoices from '../old-invoices/rules.ts'
import * as audit from '../records/activity/audit.ts'
import * as attachments from '../records/attachments.ts'
import * as contacts from '../records/clients/contacts.ts'
import * as businessChanges from '../records/company/business-changes.ts'
import * as lifecycle from '../records/company/business-lifecycle.ts'
import * as companyChanges from '../records/company/company-changes.ts'
import * as viewSettings from '../records/company/view-settings.ts'
import * as documentChanges from '../records/documents/changes.ts'
import * as corrections from '../records/documents/corrections.ts'
import * as documentStructure from '../records/documents/structure.ts'
import * as migration from '../records/migrate.ts'
import * as credits from '../records/payments/credits.ts'
import * as paymentOptions from '../records/payments/options.ts'
import { type RecordModules, type Restored, createRules } from '../records/rules.ts'
import * as structural from '../records/structure.ts'
import * as users from '../records/users/users.ts'
import * as validation from '../records/validate.ts'
import * as attribution from '../records/work/attribution.ts'
import * as privateHours from '../records/work/private-hours.ts'
import * as work from '../records/work/work.ts'
import * as presentation from '../shared/presentation.ts'
import * as staff from '../staff/rules.ts'
import * as tax from '../tax/rules.ts'
import * as trash from '../trash/rules.ts'
import * as travel from '../travel/rules.ts'
import { sourceActive } from '../travel/trip.ts'
import * as workflow from '../workflow/rules.ts'

// The order decides in which order the members of new records stand.
const fill: RecordModules['fill'] = [
  migration.schemaRevision,
  migration.companyAndServices,
  credits.initialize,
  migration.staffAndJobs,
  migration.preferences,
  trash.initialize,
  migration.settings,
  migration.people,
  migration.documents,
  paymentOptions.migrate,
  tax.migrate,
  work.sync,
  audit.migrate,
  workflow.initialize,
  bank.initialize,
  users.initialize,
  email.initialize,
  presentation.initialise,
]

// The order decides which fault is reported first.
const structure: RecordModules['structure'] = [
  structural.kind,
  structural.collections,
  oldInvoices.structure,
  structural.settings,
  structural.clients,
  documentStructure.documents,
  structural.recurring,
  structural.expenses,
  structural.services,
  structural.activity,
  evidence.structure,
]

const check: RecordModules['check'] = [
  validation.headerPin,
  workflow.payrollCosts,
  trash.validate,
  clients.validate,
  presentation.validate,
  email.validate,
  users.validate,
  bank.validate,
  workflow.validate,
  credits.validate,
  work.validate,
  audit.verify,
  tax.validate,
  attribution.validate,
  paymentOptions.validate,
  privateHours.validate,
  staff.ratePlans,
  validation.settings,
  validation.collections,
  validation.workerProfiles,
  staff.files,
  validation.workerSchedules,
  validation.work,
  validation.documents,
  attachments.validate,
  staff.corrections,
]

// The first that takes a change ends the offer.
const apply: RecordModules['apply'] = [
  bank.apply,
  workflow.apply,
  paymentOptions.apply,
  contacts.apply,
  staff.apply,
  tax.apply,
  businessChanges.apply,
  companyChanges.apply,
  corrections.apply,
  documentChanges.apply,
  viewSettings.apply,
  email.apply,
]

/** A business that is away stays as its drive was prepared from it, or the work there can't come home. The end of a trip makes up for it. */
const atHome =
  (step: Restored): Restored =>
  (records, by) =>
    sourceActive(records) || step(records, by)
const restored: RecordModules['restored'] = [email.restored, trash.restored, notebook.restored].map(atHome)

// The order decides which refusal the user reads.
const guard: RecordModules['guard'] = [cloud.guard, lifecycle.guardType, travel.guard]

export const rules = createRules({ fill, structure, check, apply, restored, guard })
