import type { BusinessDocument, BusinessRecords, Line, Payment } from '../../shared/records.ts'
import { VAT_RATES } from '../../shared/records/common.ts'
import { refusal } from '../../shared/refusal.ts'
import { date } from '../helpers.ts'
import { companyTest, isClient } from '../structure.ts'
import { isMissing, isNew, isNumber, isOneOf, isText, isTime, isWhole, type Unchecked } from '../values.ts'
import { valid as isWorkPhoto } from './work-photo.ts'

const ISSUED_NUMBER = /^(?:INV|Q|B-[A-Z\d]{1,12})-\d{5,}$/

/** Documents that were found sound and can't change any more: every save would look through ten years of them again. */
const proven = new WeakSet<BusinessDocument>()

/** Invoices and quotations: their copies, amounts, numbers and payments. */
export function documents({ documents }: BusinessRecords) {
  const ids = new Set<unknown>()
  const numbers = new Set<unknown>()
  const isCompany = companyTest()
  for (const document of documents) {
    const isProven = proven.has(document)
    const isSound = isProven || (isDocument(document) && isCompany(document.company))
    if (!isSound || !isNew(document.id, ids)) throw refusal('Invalid document data.')
    if (document.issued && !(ISSUED_NUMBER.test(document.number ?? '') && isNew(document.number, numbers))) {
      throw refusal('Duplicate or invalid document number.')
    }
    if (isProven) continue
    if (!document.lines.every(isLine)) throw refusal('Invalid invoice item.')
    if (!document.payments.every(isPayment)) throw refusal('Invalid payment data.')
    payments(document)
    if (Object.isFrozen(document)) proven.add(document)
  }
}

function isDocument(document: Unchecked<BusinessDocument>): document is BusinessDocument {
  if (!document) return false
  const { kind, net, vat, total, workPhoto, printWorkPhoto, showSupplyDate, supplyCaptionVersion } = document
  const invoice = kind === 'invoice'
  return (
    isText(document.id, 100) &&
    (invoice || kind === 'quote') &&
    Array.isArray(document.lines) &&
    Array.isArray(document.payments) &&
    isClient(document.client as Unchecked<BusinessDocument['client']>) &&
    isWhole(net) &&
    isWhole(vat) &&
    isWhole(total) &&
    net + vat === total &&
    date(document.date) &&
    date(document.due) &&
    date(document.supply) &&
    (isMissing(workPhoto) || (invoice && isWorkPhoto(workPhoto))) &&
    (isMissing(printWorkPhoto) || (invoice && printWorkPhoto === false)) &&
    (isMissing(supplyCaptionVersion) || supplyCaptionVersion === 1) &&
    (isMissing(showSupplyDate) || (invoice && typeof showSupplyDate === 'boolean')) &&
    isText(document.notes) &&
    isText(document.reference)
  )
}

const isLine = (line: Unchecked<Line>) =>
  isText(line?.description, 1000) &&
  (!line.workDate || date(line.workDate)) &&
  isWhole(line.net) &&
  isWhole(line.tax) &&
  isWhole(line.total) &&
  line.net + line.tax === line.total &&
  isNumber(line.quantity) &&
  line.quantity > 0 &&
  isNumber(line.price) &&
  isOneOf(VAT_RATES, line.vat)

const isPayment = (payment: Unchecked<Payment>) =>
  isWhole(payment?.amount, -Infinity) && payment.amount !== 0 && date(payment.date) && isText(payment.method) && isText(payment.note)

/** Money given back always belongs to a payment, and never exceeds it. */
function payments({ payments, total }: BusinessDocument) {
  const ids = new Set<unknown>()
  for (const payment of payments) {
    if (!isNew(payment.id, ids)) throw refusal('Duplicate payment ID.')
    if (payment.amount < 0) {
      const original = payments.find(other => other.id === payment.adjustmentOf)
      if (!original || !isAdjustment(payment, original)) throw refusal('Invalid linked payment adjustment.')
    } else if (payment.adjustmentOf || isOneOf(['reversal', 'refund'], payment.kind)) {
      throw refusal('Invalid adjustment sign.')
    }
  }

  for (const payment of payments) {
    if (payment.amount < 0) continue
    const adjustments = payments.filter(other => other.adjustmentOf === payment.id)
    const reversal = adjustments.find(other => other.kind === 'reversal')
    if (reversal ? adjustments.length > 1 || reversal.amount !== -payment.amount : payment.amount + sum(adjustments) < 0) {
      throw refusal('Invalid payment adjustment total.')
    }
  }
  if (sum(payments) > total) throw refusal('Payments exceed invoice total.')
}

const sum = (payments: readonly Payment[]) => payments.reduce((total, { amount }) => total + amount, 0)

const isAdjustment = (payment: Payment, original: Payment) =>
  original.amount > 0 &&
  !original.bankOrigin &&
  isText(payment.reason) &&
  payment.reason.trim() !== '' &&
  isTime(payment.recordedAt) &&
  Boolean(payment.actor?.userId) &&
  ((payment.kind === 'reversal' && payment.date === original.date) || (payment.kind === 'refund' && payment.date >= original.date))
