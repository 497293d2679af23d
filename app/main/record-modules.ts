// Every rule of the records, in its place. A new module adds a line to the lists that it has a step for.
import * as bank from '../bank/initialize.ts'
import * as email from '../email/initialize.ts'
import * as smtpSettings from '../email/smtp-settings.ts'
import * as attachments from '../records/attachments.ts'
import * as attribution from '../records/work/attribution.ts'
import * as audit from '../records/activity/audit.ts'
import * as businessChanges from '../records/company/business-changes.ts'
import * as companyChanges from '../records/company/company-changes.ts'
import * as contacts from '../records/clients/contacts.ts'
import * as credits from '../records/payments/credits.ts'
import * as documentChanges from '../records/documents/changes.ts'
import * as documentStructure from '../records/documents/structure.ts'
import * as migration from '../records/migrate.ts'
import * as paymentOptions from '../records/payments/options.ts'
import * as privateHours from '../records/work/private-hours.ts'
import { type RecordModules, createRules } from '../records/rules.ts'
import * as structural from '../records/structure.ts'
import * as trash from '../records/documents/trash-policy.ts'
import * as users from '../records/users/users.ts'
import * as validation from '../records/validate.ts'
import * as viewSettings from '../records/company/view-settings.ts'
import * as work from '../records/work/work.ts'
import * as presentation from '../shared/presentation.ts'
import * as sole from '../tax/sole.ts'
import * as workflow from '../workflow/initialize.ts'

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
  sole.migrate,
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
  // here: old invoices
  structural.settings,
  structural.clients,
  documentStructure.documents,
  structural.recurring,
  structural.expenses,
  structural.services,
  structural.activity,
  // here: source documents
]

const check: RecordModules['check'] = [
  validation.headerPin,
  // here: payroll costs, trash, client imports
  presentation.validate,
  // here: e-mail queue
  users.validate,
  // here: bank, workflow
  credits.validate,
  work.validate,
  audit.verify,
  // here: sole trader
  attribution.validate,
  paymentOptions.validate,
  privateHours.validate,
  // here: rate plans
  validation.settings,
  validation.collections,
  validation.workerProfiles,
  // here: photos and documents of workers
  validation.workerSchedules,
  validation.work,
  validation.documents,
  attachments.validate,
  // here: corrections of hours
]

// The first that takes a change ends the offer.
const apply: RecordModules['apply'] = [
  // here: bank, workflow
  paymentOptions.apply,
  contacts.apply,
  // here: rate rises, sole trader
  businessChanges.apply,
  companyChanges.apply,
  documentChanges.apply,
  viewSettings.apply,
  smtpSettings.apply,
]

export const rules = createRules({ fill, structure, check, apply })
