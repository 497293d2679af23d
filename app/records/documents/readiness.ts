import { invoiceGuidance } from '../../shared/guidance.ts'
import { html, type Markup, nothing } from '../../shared/markup.ts'
import type { InvoiceReadinessReview, ReadinessGap } from '../../shared/readiness.ts'
import type { BusinessDocument, BusinessRecords, Client, Company } from '../../shared/records.ts'
import { type Refusal, refusal } from '../../shared/refusal.ts'
import { digest } from '../digest.ts'

/** What issuing takes over from the current business details. Prices, VAT and payment details stay as the draft was saved. */
const COMPANY = [
  'name',
  'address',
  'email',
  'phone',
  'website',
  'companyNumber',
  'vatNumber',
  'businessType',
  'soleTraderName',
  'logo',
  'logoWidth',
  'logoPosition',
  'color',
  'documentStyle',
  'documentDensity',
  'documentLanguage',
  'documentRendererVersion',
] as const satisfies (keyof Company)[]
const CLIENT = ['name', 'address', 'email', 'phone'] as const satisfies (keyof Client)[]

const isBlank = (value: unknown) => typeof value !== 'string' || !value.trim()

/** Overwrites the named members with those that the other record has. */
function refresh<T extends object>(copy: T, current: Partial<T>, names: readonly (keyof T)[]) {
  for (const name of names) if (current[name] !== undefined) copy[name] = current[name]
}

/** A copy of a document as it would be issued now: a draft gets the current business and client details. */
export function candidate(
  { company, clients }: Pick<BusinessRecords, 'company' | 'clients'>,
  document: BusinessDocument,
): BusinessDocument {
  const copy = structuredClone(document)
  if (copy.issued) return copy
  refresh(copy.company, company, COMPANY)
  refresh(copy.client, clients.find(client => client.id === copy.clientId) ?? {}, CLIENT)
  return copy
}

/** Whether a text has the form of a UK or Northern Ireland VAT number. Whether it is registered nobody asks. */
export const vatNumber = (text: string): boolean =>
  /^(?:(?:GB|XI)?(?:\d{9}|\d{12})|(?:GB)?(?:GD|HA)\d{3})$/.test(text.replace(/\s/g, '').toUpperCase())

type Assessment = Pick<InvoiceReadinessReview, 'required' | 'optional' | 'canContinue' | 'documentKind' | 'vatInvoice'>
type Row = [missing: boolean, code: string, target: ReadinessGap['target'], field: string, rule: string]

/** Finds what an invoice lacks by law, and what would be good to have. Looks only at what the document itself says. */
function assess(document: BusinessDocument, { vatChanged = false } = {}): Assessment {
  const { kind, company, client, paymentInstructions } = document
  const invoice = kind === 'invoice'
  const vatInvoice = invoice && company.vatRegistered
  const sole = company.businessType === 'sole'
  const noVatNumber = isBlank(company.vatNumber)

  const required: Row[] = [
    [!sole && isBlank(company.name), 'companyName', 'company', 'name', 'limitedName'],
    [isBlank(company.address), 'companyAddress', 'company', 'address', 'sellerAddress'],
    [sole && isBlank(company.soleTraderName), 'soleTraderName', 'company', 'soleTraderName', 'soleName'],
    [isBlank(client.name), 'clientName', 'client', 'name', 'buyerName'],
    [isBlank(client.address), 'clientAddress', 'client', 'address', vatInvoice ? 'fullVatBuyer' : 'buyerAddress'],
    [vatInvoice && noVatNumber, 'vatNumber', 'company', 'vatNumber', 'vatId'],
    [vatInvoice && !noVatNumber && !vatNumber(company.vatNumber), 'vatNumberFormat', 'company', 'vatNumber', 'vatFormat'],
    [vatChanged, 'vatSettingsChanged', 'draft', 'vatRegistered', 'vatChanged'],
  ]
  const optional: Row[] = [
    [isBlank(company.logo), 'logo', 'company', 'logo', 'optional'],
    [isBlank(company.phone), 'phone', 'company', 'phone', 'optional'],
    [isBlank(company.email), 'email', 'company', 'email', 'optional'],
    [isBlank(company.website), 'website', 'company', 'website', 'optional'],
    [!paymentInstructions && isBlank(company.bank), 'paymentDetails', 'company', 'bank', 'optional'],
    [!invoice && isBlank(company.name), 'companyName', 'company', 'name', 'optional'],
    [!invoice && isBlank(company.address), 'companyAddress', 'company', 'address', 'optional'],
    [!invoice && isBlank(client.address), 'clientAddress', 'client', 'address', 'optional'],
  ]
  const gaps = (rows: Row[]) =>
    rows.flatMap(([missing, code, target, field, rule]): ReadinessGap[] => (missing ? [{ code, target, field, rule }] : []))
  const source = vatInvoice ? invoiceGuidance.vat : invoiceGuidance.general
  const blocking = invoice ? gaps(required).map(gap => ({ ...gap, source })) : []
  return { required: blocking, optional: gaps(optional), canContinue: blocking.length === 0, documentKind: kind, vatInvoice }
}

/** A document as it would be issued now, and what it would lack. */
export function prepare(records: Pick<BusinessRecords, 'company' | 'clients'>, document: BusinessDocument) {
  const refreshed = candidate(records, document)
  // The VAT of its lines was worked out for the other case. Only saving the draft again may change its amounts.
  const vatChanged = !document.issued && records.company.vatRegistered !== document.company.vatRegistered
  return { refreshed, assessment: assess(refreshed, { vatChanged }) }
}

/** What the user looks at before issuing. Its digest tells later whether this is still what would be issued. */
export function review(records: BusinessRecords, id: string, userId: string): InvoiceReadinessReview {
  const document = records.documents.find(document => document.id === id)
  if (!document) throw refusal('Document not found.')
  const { refreshed, assessment } = prepare(records, document)
  const reviewHash = digest(refreshed)
  const warnings = records.preferences.invoiceWarnings115
  return {
    ...assessment,
    documentId: id,
    issued: document.issued,
    reviewHash,
    sourceChanged: digest(document) !== reviewHash,
    warningsSuppressed: warnings?.version === 1 && warnings.users[userId] === true,
  }
}

interface ReadinessRefusal extends Refusal {
  /** Travels to the page, which opens it in place of the message. */
  invoiceReadiness: InvoiceReadinessReview
}

export const readinessRefusal = (
  invoiceReadiness: InvoiceReadinessReview,
  code: 'INVOICE_DETAILS_REQUIRED' | 'INVOICE_REVIEW_CHANGED' = 'INVOICE_DETAILS_REQUIRED',
): ReadinessRefusal =>
  Object.assign(
    code === 'INVOICE_REVIEW_CHANGED'
      ? refusal('Document or business details changed. Review the current details before issuing.', code)
      : refusal(
          'Complete the required invoice details: {codes}. Your draft is saved.',
          { codes: invoiceReadiness.required.map(gap => gap.code).join(', ') },
          code,
        ),
    { invoiceReadiness },
  )

/** An issued invoice goes out, or is corrected, only when it says all that it must. */
export function assertComplete(document: BusinessDocument): void {
  const assessment = assess(document)
  if (assessment.canContinue) return
  throw readinessRefusal({
    ...assessment,
    documentId: document.id,
    issued: document.issued,
    reviewHash: digest(document),
    sourceChanged: false,
    warningsSuppressed: false,
  })
}

/** The name that stands as the seller on documents and in e-mails. */
export function sellerName({ name, businessType, soleTraderName = '' }: Pick<Company, 'name' | 'businessType' | 'soleTraderName'>): string {
  if (!isBlank(name)) return name
  return businessType === 'sole' && !isBlank(soleTraderName) ? soleTraderName : ''
}

function warning(document: BusinessDocument): string {
  const { vatInvoice, canContinue } = assess(document)
  if (vatInvoice && !document.issued) return 'DRAFT — NOT A VALID VAT INVOICE'
  if (!document.issued || canContinue) return ''
  return vatInvoice ? 'INCOMPLETE VAT RECORD — NOT A VALID VAT INVOICE' : 'INCOMPLETE INVOICE RECORD — REQUIRED DETAILS MISSING'
}

const STYLE = 'border:2px solid #9c5200;padding:10px;margin:0 0 16px;font:bold 15px Arial;color:#773b00'

/** What a customer document says on top while it is no valid invoice. */
export function banner(document: BusinessDocument): Markup {
  const text = warning(document)
  return text ? html`<div role="note" style="${STYLE}">${text}</div>` : nothing
}
