import type extras from '../messages/extras.ts'
import type { messages } from '../messages/index.ts'
import access from './access.ts'
import activityLog from './activity-log.ts'
import amountsAndDates from './amounts-and-dates.ts'
import appearance from './appearance.ts'
import attachments from './attachments.ts'
import bank from './bank.ts'
import businessLifecycle from './business-lifecycle.ts'
import businessSettings from './business-settings.ts'
import businesses from './businesses.ts'
import charts from './charts.ts'
import calculators from './calculators.ts'
import clientImport from './client-import.ts'
import clientsAndServices from './clients-and-services.ts'
import cloud from './cloud.ts'
import contactDetails from './contact-details.ts'
import contacts from './contacts.ts'
import corrections from './corrections.ts'
import credits from './credits.ts'
import deletedDocuments from './deleted-documents.ts'
import desktop from './desktop.ts'
import dialogs from './dialogs.ts'
import documentList from './document-list.ts'
import documentView from './document-view.ts'
import documents from './documents.ts'
import drives from './drives.ts'
import email from './email.ts'
import evidence from './evidence.ts'
import expenses from './expenses.ts'
import exports from './exports.ts'
import fields from './fields.ts'
import figures from './figures.ts'
import fileChooser from './file-chooser.ts'
import files from './files.ts'
import folderImport from './folder-import.ts'
import frame from './frame.ts'
import general from './general.ts'
import google from './google.ts'
import help from './help.ts'
import home from './home.ts'
import holiday from './holiday.ts'
import installation from './installation.ts'
import invoiceEditor from './invoice-editor.ts'
import jobs from './jobs.ts'
import legal from './legal.ts'
import modesAndTotals from './modes-and-totals.ts'
import navigation from './navigation.ts'
import notebook from './notebook.ts'
import numbersAndRates from './numbers-and-rates.ts'
import oldInvoices from './old-invoices.ts'
import paymentControl from './payment-control.ts'
import paymentOptions from './payment-options.ts'
import payments from './payments.ts'
import periods from './periods.ts'
import payroll from './payroll.ts'
import pictures from './pictures.ts'
import presentation from './presentation.ts'
import printing from './printing.ts'
import privacy from './privacy.ts'
import privateHours from './private-hours.ts'
import rateRises from './rate-rises.ts'
import quotes from './quotes.ts'
import readOnlyRecords from './read-only-records.ts'
import readiness from './readiness.ts'
import recognition from './recognition.ts'
import recordChanges from './record-changes.ts'
import recordedWork from './recorded-work.ts'
import records from './records.ts'
import recurring from './recurring.ts'
import reports from './reports.ts'
import rights from './rights.ts'
import settings from './settings.ts'
import setupTransfer from './setup-transfer.ts'
import signIn from './sign-in.ts'
import smtp from './smtp.ts'
import staffFiles from './staff-files.ts'
import staffRecords from './staff-records.ts'
import soleTrader from './sole-trader.ts'
import staff from './staff.ts'
import start from './start.ts'
import storage from './storage.ts'
import storageFolders from './storage-folders.ts'
import taxRules from './tax-rules.ts'
import tax from './tax.ts'
import tables from './tables.ts'
import terms from './terms.ts'
import travel from './travel.ts'
import updates from './updates.ts'
import users from './users.ts'
import vault from './vault.ts'
import workerReview from './worker-review.ts'

/**
 * A file a subject, in alphabetical order: so two people who add one rarely meet in the same line.
 * On the page only the scripts that fill its table of texts import the rows; all others import just the types below.
 */
export const base = {
  ...access,
  ...activityLog,
  ...amountsAndDates,
  ...appearance,
  ...attachments,
  ...bank,
  ...businesses,
  ...businessLifecycle,
  ...businessSettings,
  ...charts,
  ...calculators,
  ...clientImport,
  ...clientsAndServices,
  ...cloud,
  ...contactDetails,
  ...contacts,
  ...corrections,
  ...credits,
  ...deletedDocuments,
  ...desktop,
  ...dialogs,
  ...documentList,
  ...documents,
  ...documentView,
  ...drives,
  ...email,
  ...evidence,
  ...expenses,
  ...exports,
  ...fields,
  ...figures,
  ...fileChooser,
  ...files,
  ...folderImport,
  ...frame,
  ...general,
  ...google,
  ...help,
  ...home,
  ...holiday,
  ...installation,
  ...invoiceEditor,
  ...jobs,
  ...legal,
  ...modesAndTotals,
  ...navigation,
  ...notebook,
  ...numbersAndRates,
  ...oldInvoices,
  ...paymentControl,
  ...paymentOptions,
  ...payments,
  ...periods,
  ...payroll,
  ...pictures,
  ...presentation,
  ...printing,
  ...privacy,
  ...privateHours,
  ...quotes,
  ...rateRises,
  ...readiness,
  ...readOnlyRecords,
  ...recognition,
  ...recordChanges,
  ...recordedWork,
  ...records,
  ...recurring,
  ...reports,
  ...rights,
  ...settings,
  ...setupTransfer,
  ...signIn,
  ...smtp,
  ...staffFiles,
  ...staffRecords,
  ...soleTrader,
  ...staff,
  ...start,
  ...storage,
  ...storageFolders,
  ...taxRules,
  ...tax,
  ...tables,
  ...terms,
  ...travel,
  ...updates,
  ...users,
  ...vault,
  ...workerReview,
}

type Key = keyof typeof base | keyof typeof extras | keyof typeof messages

/** A text with places for values, such as `{total}`. */
export type Template = Extract<Key, `${string}{${string}}${string}`>

/** A text that stands as it is. */
export type Text = Exclude<Key, Template>

type Names<K extends string> = K extends `${string}{${infer Name}}${infer Rest}` ? Name | Names<Rest> : never

/** The values that a template asks for. */
export type ValuesOf<K extends string> = { readonly [N in Names<K>]: string | number }

/** `T('Save client')`, `T('{shown} of {total}', { shown: 20, total: 135 })`: a text in the user's language. */
export type Translate = <K extends Text | Template>(text: K, ...values: [K] extends [Template] ? [values: ValuesOf<K>] : []) => string
