// A business never turns into another legal entity. Its activity moves to a new one, which starts empty but for what its Owner takes along.

import { now } from '../../shared/business-date.ts'
import type { BusinessDate, BusinessRecords, BusinessType, Client, Preferences, Service } from '../../shared/records.ts'
import type { CopyCounts, TransitionOptions } from '../../shared/transition.ts'
import { codedRefusal } from '../../shared/refusal.ts'
import { clientInput } from '../clients/client-input.ts'
import { clientSeries, firstFree, invoiceSeries, quoteSeries } from '../documents/numbering.ts'
import { date, id, isMembers, oneOf, text } from '../helpers.ts'
import type { Rules } from '../rules.ts'
import { businessType as typeOf } from './business-lifecycle.ts'
import { companyInput } from './company-input.ts'

const FLAGS = ['copyClients', 'copyServices', 'copyContactDetails', 'archiveSource'] as const
const FIELDS: ReadonlySet<string> = new Set(['name', 'label', 'businessType', 'effectiveDate', ...FLAGS])

const invalid = (detail: string) => codedRefusal('BUSINESS_TRANSITION_FIELDS', detail)

export function options(input: unknown): TransitionOptions {
  if (!isMembers(input) || !Object.keys(input).every(name => FIELDS.has(name))) {
    throw invalid('Choose the new business details and the records to copy.')
  }
  const name = text(input['name'], 150)
  const label = text(text(input['label'] === undefined ? name : input['label'], 80))
  const businessType: BusinessType | undefined = oneOf(['sole', 'limited'], input['businessType'])
  const { effectiveDate } = input
  if (!name || !label || !businessType || !date(effectiveDate)) throw invalid('Enter a name, business type and valid start date.')
  if (!FLAGS.every(flag => input[flag] === undefined || typeof input[flag] === 'boolean'))
    throw invalid('Use the displayed business options.')
  return {
    name,
    label,
    businessType,
    effectiveDate,
    copyClients: input['copyClients'] === true,
    copyServices: input['copyServices'] === true,
    copyContactDetails: input['copyContactDetails'] === true,
    archiveSource: input['archiveSource'] !== false,
  }
}

const activeClients = ({ clients }: BusinessRecords) => clients.filter(({ active, deletedAt }) => active && !deletedAt)

/** What moves along, and, in zeros, what never does. */
export const counts = (source: BusinessRecords, { copyClients, copyServices }: TransitionOptions): CopyCounts => ({
  clients: copyClients ? activeClients(source).length : 0,
  services: copyServices ? source.services.length : 0,
  invoicesCopied: 0,
  paymentsCopied: 0,
  expensesCopied: 0,
  workersCopied: 0,
  bankCredentialsCopied: false,
  vatRegistrationCopied: false,
})

const LOOK = [
  'theme',
  'visualStyle',
  'font',
  'fontSize',
  'density',
  'reduceMotion',
  'comfort',
  'sounds',
  'uiMode',
] as const satisfies (keyof Preferences)[]

interface Origin {
  sourceProfileId: string
  transitionId?: string
  at?: Date
}

/**
 * The records of the new business. Nothing is written yet. Where the type stays the same, as when a VAT registration begins, it is the same
 * company to its clients: they must not get a number twice.
 */
export function prepare(
  rules: Rules,
  source: BusinessRecords,
  chosen: TransitionOptions,
  { sourceProfileId, transitionId = id(), at = now() }: Origin,
): BusinessRecords {
  const { name, businessType, effectiveDate } = chosen
  const records = rules.migrate(rules.initial())
  const { address, email, phone, website } = source.company
  const contact = chosen.copyContactDetails ? { address, email, phone, website } : {}
  const goesOn = businessType === typeOf(source)
  records.company = {
    ...companyInput({ terms: records.company.terms, ...contact, name, businessType, vatRegistered: false }, records.company),
    nextInvoice: goesOn ? firstFree(source, invoiceSeries(source.company)) : 1,
    nextQuote: goesOn ? firstFree(source, quoteSeries(source.company)) : 1,
    // Whoever keeps the name, too, is the same company.
    companyNumber: goesOn && name === source.company.name ? source.company.companyNumber : '',
    vatNumber: '',
    bank: '',
    paymentMethods: [],
  }
  const { country, region } = source.tax
  Object.assign(records.tax, { businessType, country, region })
  if (chosen.copyClients) {
    records.clients = activeClients(source).map(client => {
      const own = goesOn && clientSeries(client)
      return { ...copiedClient(client), ...(own && { series: client.series, nextInvoice: firstFree(source, own) }) }
    })
  }
  if (chosen.copyServices) records.services = source.services.map(copiedService)

  const { preferences } = source
  const look = LOOK.filter(member => preferences[member] !== undefined).map(member => [member, structuredClone(preferences[member])])
  Object.assign(records.preferences, Object.fromEntries(look))
  records.language = source.language
  records.mode = records.preferences.uiMode === 'simple' ? 'easy' : 'advanced'
  records.businessLifecycle = {
    v: 1,
    status: 'active',
    effectiveDate: effectiveDate satisfies BusinessDate,
    predecessorProfileId: sourceProfileId,
    transitionId,
    createdAt: at.toISOString(),
  }
  return rules.migrate(records)
}

function copiedClient({ name, address, email, phone, type, hourlyRate }: Client): Client {
  // The rate goes over in pence: it must not pass through pounds.
  return { ...clientInput({ name, address, email, phone, type }), hourlyRate }
}

const copiedService = ({ description, price, unit = 'service' }: Service) =>
  ({ id: id(), description: text(description, 1000), price, unit, vat: 0 }) as Service
