import { unrefunded } from '../../shared/finance.ts'
import type { BusinessDocument, BusinessRecords, CreditProposal, RefundProposal } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { date } from '../helpers.ts'
import { isNew, isOneOf, isWhole } from '../values.ts'

export function initialize(records: BusinessRecords) {
  records.creditDrafts ??= []
  records.refundDrafts ??= []
  return records
}

/** Proposals must stay within what was invoiced and what is left of a payment, all of them together. */
export function validate(records: BusinessRecords): true {
  const { creditDrafts, refundDrafts, documents } = initialize(records)
  if (!creditDrafts.length && !refundDrafts.length) return true

  const invoices = new Map(documents.filter(document => document.issued).map(document => [document.id, document]))
  const ids = new Set<unknown>()
  const reserve = sums()
  for (const proposal of [...creditDrafts, ...refundDrafts]) {
    const invoice = invoices.get(proposal?.invoiceId)
    const sound =
      invoice &&
      isNew(proposal.id, ids) &&
      isOneOf(['review-required', 'void'], proposal.state) &&
      proposal.currency === 'GBP' &&
      date(proposal.date) &&
      typeof proposal.reason === 'string' &&
      proposal.reason.trim()
    if (!sound) throw refusal('Invalid financial proposal.')
    if (proposal.type === 'partial-credit-proposal') checkCredit(proposal, invoice, reserve)
    else if (proposal.type === 'refund-proposal') checkRefund(proposal, invoice, creditDrafts, reserve)
    else throw refusal('Unknown financial proposal type.')
  }
  return true
}

/** Adds amounts up, each name by itself, and answers with the sum so far. */
function sums() {
  const all = new Map<string, number>()
  return (amount: number, ...name: string[]) => {
    const key = JSON.stringify(name)
    const sum = (all.get(key) ?? 0) + amount
    all.set(key, sum)
    return sum
  }
}
type Reserve = ReturnType<typeof sums>

function checkCredit({ net, vat, total, state, sourceSnapshot }: CreditProposal, invoice: BusinessDocument, reserve: Reserve) {
  if (!isWhole(net, 1) || !isWhole(vat) || !isWhole(total) || total !== net + vat || sourceSnapshot?.id !== invoice.id) {
    throw refusal('Invalid credit proposal amounts/source.')
  }
  if (state === 'void') return
  const parts = { net, vat, total }
  for (const part of ['net', 'vat', 'total'] as const) {
    if (!isWhole(reserve(parts[part], part, invoice.id), 0, invoice[part])) throw refusal('Credit proposal exceeds the invoice.')
  }
}

function checkRefund(refund: RefundProposal, invoice: BusinessDocument, credits: readonly CreditProposal[], reserve: Reserve) {
  const credit = credits.find(({ id, invoiceId }) => id === refund.creditId && invoiceId === invoice.id)
  const payment = invoice.payments.find(({ id }) => id === refund.paymentId)
  if (credit?.type !== 'partial-credit-proposal' || !payment || !isWhole(refund.amount, 1)) throw refusal('Invalid refund proposal source.')
  if (refund.state === 'void') return
  const ofCredit = reserve(refund.amount, 'credit', credit.id)
  const ofPayment = reserve(refund.amount, 'payment', invoice.id, payment.id)
  const within =
    credit.state === 'review-required' && isWhole(ofCredit, 1, credit.total) && isWhole(ofPayment, 1, unrefunded(invoice, payment))
  if (!within) throw refusal('Refund proposal exceeds the active credit or available payment amount.')
}
