import { isLanguage } from '../shared/languages.ts'
import type { AuditEntry, BusinessRecords, Client, Company, Expense, Recurring, Service } from '../shared/records.ts'
import { VAT_RATES } from '../shared/records/common.ts'
import { FREQUENCIES } from '../shared/records/workflow.ts'
import { refusal } from '../shared/refusal.ts'
import { isColor } from './documents/color.ts'
import { date } from './helpers.ts'
import { isList, isMissing, isNumber, isOneOf, isText, isWhole, type Unchecked } from './values.ts'

// What stored records of every age must hold, whoever wrote them. The steps run in the order in which they stand here.

export function kind(records: Unchecked<BusinessRecords>) {
  const known =
    records &&
    isOneOf([1, 2], records.version) &&
    records.company &&
    records.smtp &&
    isOneOf(['easy', 'advanced'], records.mode) &&
    isLanguage(records.language)
  if (!known) throw refusal('Unsupported data file.')
}

export function collections({ clients, services, documents, recurring, expenses, activity }: BusinessRecords) {
  const sound = [clients, services, documents, recurring, expenses].every(list => isList(list)) && Array.isArray(activity)
  if (!sound) throw refusal('Invalid data file.')
}

export function settings({ company, smtp, lockMinutes }: BusinessRecords) {
  if (!isWhole(company.nextInvoice, 1) || !isWhole(company.nextQuote, 1)) throw refusal('Invalid document counters.')
  const sound =
    companyTest()(company) &&
    [smtp.host, smtp.user, smtp.from, smtp.password].every(text => isText(text, 1000)) &&
    isOneOf([465, 587], smtp.port) &&
    isWhole(lockMinutes, 1, 240)
  if (!sound) throw refusal('Invalid settings data.')
}

const LOGO = /^data:image\/(?:png|jpeg|webp);base64,[a-z\d+/=]*$/i

/** Makes a test of company records. Every document carries its own copy, mostly with the same logo, which is read once. */
export function companyTest() {
  const sound = new Set<unknown>([''])
  const isLogo = (logo: unknown) => sound.has(logo) || (isText(logo, 3_000_000) && LOGO.test(logo) && Boolean(sound.add(logo)))

  return (company: Unchecked<Company>) =>
    isText(company?.name) &&
    isText(company.address) &&
    isText(company.email) &&
    isText(company.phone) &&
    isText(company.companyNumber) &&
    isText(company.vatNumber) &&
    isText(company.bank) &&
    isText(company.terms) &&
    isLogo(company.logo) &&
    isColor(company.color) &&
    (isMissing(company.logoWidth) || isWhole(company.logoWidth, 60, 320)) &&
    (isMissing(company.businessType) || isOneOf(['limited', 'sole'], company.businessType)) &&
    (isMissing(company.soleTraderName) || isText(company.soleTraderName, 200))
}

export const isClient = (client: Unchecked<Client>) =>
  isText(client?.id) &&
  isText(client.name) &&
  isText(client.address) &&
  isText(client.email) &&
  isText(client.phone) &&
  (isMissing(client.additionalAddress) || isText(client.additionalAddress, 1000))

export function clients({ clients }: BusinessRecords) {
  if (!clients.every(client => isClient(client) && client.id && client.name)) throw refusal('Invalid client data.')
}

export function recurring({ recurring }: BusinessRecords) {
  const sound = (template: Unchecked<Recurring>) =>
    isText(template?.id) &&
    Array.isArray((template.template as Unchecked<Recurring['template']>)?.lines) &&
    date(template.next) &&
    isOneOf(FREQUENCIES, template.frequency)
  if (!recurring.every(sound)) throw refusal('Invalid recurring data.')
}

export function expenses({ expenses }: BusinessRecords) {
  const sound = (expense: Unchecked<Expense>) => {
    if (!expense || !date(expense.date) || !isText(expense.description) || !isText(expense.category)) return false
    const { amount, vat, reversalOf } = expense
    if (!isWhole(amount, -Infinity) || !isWhole(vat, -Infinity)) return false
    return reversalOf ? amount < 0 && vat <= 0 && amount <= vat : vat >= 0 && amount >= vat
  }
  if (!expenses.every(sound)) throw refusal('Invalid expense data.')
}

export function services({ services }: BusinessRecords) {
  const sound = (service: Unchecked<Service>) =>
    isText(service?.id) && isText(service.description) && isNumber(service.price) && isOneOf(VAT_RATES, service.vat)
  if (!services.every(sound)) throw refusal('Invalid service data.')
}

export function activity({ activity }: BusinessRecords) {
  const sound = (entry: Unchecked<AuditEntry>) => isText(entry?.id) && isText(entry.at) && isText(entry.action)
  if (!activity.every(sound)) throw refusal('Invalid activity data.')
}
