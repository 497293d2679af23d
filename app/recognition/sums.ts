// "Total" may mean the net, "Subtotal" may hold the VAT, and what is due may be less than what was charged. Which it is, the
// amounts themselves tell: what adds up is decided here, and what can't be right is left to a person.
import type { LineItem, PreviewField, RecognisedLine } from '../shared/document-preview.ts'
import type { Pence } from '../shared/records.ts'
import { isItemsHeading, layoutText } from './labels.ts'
import { amount, type MoneyFields } from './money.ts'
import { ambiguous, missing, MONTHS } from './readings.ts'

type Money = PreviewField<Pence>

const suggested = (value: Pence, { evidence }: Money): Money => ({
  status: 'suggested',
  value,
  evidence: evidence.filter(({ parsed }) => parsed === value),
})
const open = ({ evidence }: Money): Money => ambiguous(evidence)

/** Reads what several labels disagreed on, where only one answer adds up. `others` are amounts that were named less exactly. */
export function decideBySums(fields: MoneyFields, others: Money, lines: readonly RecognisedLine[]): MoneyFields {
  let { netPence: net, vatPence: vat, totalPence: total } = fields
  if (net.value !== null && total.value !== null && isOpen(vat)) {
    const rest = total.value - net.value
    const rates = new Map(vat.evidence.map(entry => [layoutText(entry.text), entry.parsed ?? 0]))
    const sum = [...rates.values()].reduce((sum, part) => sum + part, 0)
    if (rest > 0 && (sum === rest || vat.evidence.some(({ parsed }) => parsed === rest))) {
      vat = { status: 'suggested', value: rest, evidence: vat.evidence }
    }
  }
  if (net.value !== null && vat.value !== null && isOpen(total)) {
    const sum = net.value + vat.value
    if (total.evidence.some(({ parsed }) => parsed === sum)) total = suggested(sum, total)
  }
  if (vat.value !== null && total.value !== null && isOpen(net)) {
    const rest = total.value - vat.value
    if (net.evidence.some(({ parsed }) => parsed === rest)) net = suggested(rest, net)
  }
  // "Total 100.00, VAT 20.00, Amount due 120.00": the VAT comes on top of this total.
  const [before, charged] = [total.value, vat.value]
  if (before !== null && charged && isNet(before, charged) && (net.value ?? before) === before) {
    const sum = before + charged
    if (others.evidence.some(({ parsed }) => parsed === sum)) {
      if (net.value === null) net = suggested(before, total)
      total = suggested(sum, others)
    }
  }
  // "Subtotal 150.00, Discount 15.00, Total 135.00": no net that belongs to this total.
  const taken = (net.value ?? 0) + (vat.value ?? 0) - (total.value ?? 0)
  const isTaken = ({ text }: RecognisedLine) => REDUCED.test(text) && amount(text.match(PRINTED)?.at(-1) ?? '', true) === taken
  if (net.value !== null && total.value !== null && taken > 0 && lines.some(isTaken)) net = missing(net.evidence)
  return { netPence: net, vatPence: vat, totalPence: total }
}

const isOpen = ({ status, evidence }: Money) => status === 'ambiguous' && evidence.every(({ parsed }) => typeof parsed === 'number')

/** No VAT is more than a sixth of what it is contained in; a few pence may come from rounding each line. */
const isNet = (total: Pence, vat: Pence) => vat * 6 > total + Math.min(180, total / 20) + 6

const INCLUSIVE = /\bVAT\s+incl|\bincl?(?:\.|uding|udes|usive)?(?:\s+of)?\s+(?:\S+\s+){0,2}VAT\b/i
/** What makes the amount due another one than the total of this invoice. */
const SETTLED =
  /\b(?:deposit|paid|payments?|received|less|deductions?|deducted|CIS|credits?|retention|previous|forward|b\/f|overdue|on account|interest|late)\b/i
/** "Late payments incur a fee of £40.00." */
const LATER =
  /\b(?:incurs?|appl(?:y|ies)|after \d+ days|per (?:day|month|invoice)|(?:may|will) be (?:added|charged|claimed)|reserve the right|statutory)\b/i
const REDUCED = /\b(?:discount|reduction|rebate|voucher|refund)\b|% off\b/i
const MINUS = /[-−–] ?(?:£|GBP)? ?\d[\d,]*\.\d\d(?!\d)|\d\.\d\d ?[-−](?:\s|$)|\( ?(?:£|GBP)? ?\d[\d,]*\.\d\d ?\)|£ ?[-−]\d/i

/** Nothing that was sold costs more than the whole, unless something was taken off. */
export function withoutLargerItem(total: Money, items: readonly LineItem[], lines: readonly RecognisedLine[]): Money {
  const { value } = total
  if (value === null || items.every(({ amountPence }) => amountPence <= value)) return total
  const isReduced = lines.some(({ text }) => MINUS.test(text) || ((SETTLED.test(text) || REDUCED.test(text)) && text.search(PRINTED) >= 0))
  return isReduced ? total : open(total)
}

/** A price for certain, where a plain number may as well be a weight. */
const IN_POUNDS = /(?:£|GBP)\s?(\d[\d,]{0,12}\.\d\d)(?!\d)/gi
const PRINTED = /(?<![\d,.])\d[\d,]{0,12}\.\d\d(?![\d%])/g

/** Whether the sum goes on: "Total 150.00, Discount 15.00, Amount due 135.00", or "Plus VAT 30.00, To pay 180.00". */
function goesOn(sum: Pence, lines: readonly RecognisedLine[]): boolean {
  const last = lines.map(({ text }) => amount(text.match(PRINTED)?.at(-1) ?? '', true))
  return lines.some(({ text }, i) => {
    const [part, result] = [last[i], last[i + 1]]
    if (!part || last[i - 1] !== sum || (SETTLED.test(text) && !REDUCED.test(text)) || /\b(?:if|early|prompt|within)\b/i.test(text))
      return false
    return result === sum + part || (REDUCED.test(text) && result === sum - part)
  })
}

const anyOf = (...wordings: readonly string[]) => new RegExp(wordings.join('|'), 'i')

const MONTH = `(?:${MONTHS.map(month => `${month}|${month.slice(0, 3)}`).join('|')}|sept)\\b`
/** Above the total: what an earlier invoice has charged already. Work may be outstanding, too, or brought forward to another day. */
const EARLIER = anyOf(
  '\\b(?:brought|carried) (?:forward|over)\\b(?! to\\b)',
  `\\bcarried from (?:last|previous|${MONTH})`,
  '\\bb\\/f(?:wd)?\\b',
  `\\b(?:(?:previous|opening|old|prior|account|last [a-z]+['’]s) balance|balance from(?! (?:the )?quot)|${MONTH} balance|still (?:due|open|to pay)|previous invoices?|missed payments?|payments? missed|not (?:yet )?paid(?! (?:within|in|by|after)\\b))\\b`,
  '(?<!\\bin )\\barrears\\b|\\b(?:carry[- ]over|shortfall|underpa(?:id|yment)|past due|outstanding debts?|debts? from)\\b',
  `\\bunpaid [a-z]+ (?:from|since|\\d|${MONTH})`,
  // Nothing but the invoice, or when it was
  `^\\W*(?:(?:last|previous|${MONTH}) inv(?:oice)?|inv(?:oice)?\\W{1,3}(?:no\\W{1,2})?[a-z]{0,5}-?\\d+|from last [a-z]+)\\W*[\\d,]+\\.\\d\\d$`,
  `\\b(?:unpaid|outstanding|owing|owed|overdue)(?=\\W*(?:$|\\d|(?:from|since|for|balance|amounts?|invoices?|payments?|${MONTH})))`,
)
/** Above the total: what was paid before makes that less than what was charged. */
const PAID_BEFORE = anyOf(
  '\\b(?:deposit|payments?|amount|sum) (?:already |previously )?(?:paid|received|taken)\\b',
  '\\b(?:already|previously) paid\\b',
  '^\\W*less\\b.*\\b(?:credit|deposit|paid|payments?)\\b',
)
const TAKEN_OFF = /\b(?:credit|deposit|on account|overpa(?:id|yment)|paid|payments?|received)\b/i
/** Some earn their money with the debts of others: "Chase overdue invoices for May". Terms speak of them, too. */
const ABOUT_DEBTS =
  /^\W*(?:chas|check|collect|cop(?:y|ies)|letter|list|process|reconcil|recover|report|review)|\b(?:chas(?:ed|ing)|drafting|(?:are|be|is) charged|incurs?)\b/i
const CIS = '(?:CIS|construction industry scheme)\\b'
/** Money that the customer keeps back. */
const KEPT_BACK = anyOf(
  `^\\W*(?:less\\b\\W*)?(?:\\d+ ?% )?${CIS}\\W*(?:tax|deduct|withheld|(?:at )?\\d+(?:\\.\\d+)? ?%|[\\d,]+\\.\\d\\d\\W*$)`,
  `\\bdeduct\\w*\\W.{0,15}\\b${CIS}`,
  '^\\W*(?:less\\b\\W*)?(?:\\d+ ?% )?retention\\W*\\d',
  '^\\W*(?:less (?:\\d+ ?% )?tax\\b|tax deducted\\b|retention held\\b)',
)
/** What bookkeepers charge for: "CIS deduction statements". Money kept back is released later. */
const ABOUT_TAX = /\b(?:advice|certificates?|claim\w*|course|payroll|reclaim\w*|refunds?|releas\w+|returns?|statements?|training)\b/i
/** Below it: the part that this invoice asks for, or one that had an invoice of its own. */
const PART =
  /\b(?:deposit|instal?ments?|(?:stage|part|down|monthly|interim|first|second|final|\d(?:st|nd|rd|th))(?: \d)? payment|payment \d+ of \d|this (?:month|payment)|half (?:now )?(?:due|payable))\b/i
const PAID =
  /\b(?:paid|pd|received|taken|made|less|minus|deducted|held|refund(?:able|ed)?|return(?:able|ed)|thank|next|new|plan|(?:by|in|over) (?:\w+ ){1,2}instal?ments)\b/i
const INVOICED = /(?<!\bthis )\binv(?:oiced?)?\b/i
/** What is left of the total, unless it is for later. */
const REST = /\b(?:due|payable|to pay|balance|remain(?:der|ing)|outstanding)\b(?!.*\b(?:completion|delivery|before|after|later)\b)/i

/** VAT that only a sentence adds. */
const WITHOUT_VAT =
  /\b(?:prices?|rates?|amounts?|charges|fees|figures)\b[^.]{0,20}\b(?:excl(?:\.|udes?|uding|usive of)?|exclusive of|net of|plus|subject to|do not include) VAT\b|\bVAT (?:will|to) be added\b/i
/** Whoever says so adds none. */
const NO_VAT =
  /\bnot (?:\w+ )?(?:VAT[- ]registered|registered for VAT|charge VAT|subject to VAT)\b|n[’']t charge VAT\b|\bno VAT\b|\bVAT[- ]exempt\b|\bexempt from VAT\b|\bVAT (?:(?:is|does) )?not appl|\bVAT (?:if|where)\b|\bthreshold\b|\bnot registered\b/i

/** Whether the sums around a total say that this invoice charges something else. */
function isOtherCharge(sum: Pence, lines: readonly RecognisedLine[]): boolean {
  const priced = lines.flatMap(({ text }, i) => {
    const last = amount(text.match(PRINTED)?.at(-1) ?? '', true)
    // A long label takes two lines, and its amount may come after them.
    const above = lines.slice(Math.max(0, i - 2), i).map(line => line.text)
    const label = [...above.slice(above.findLastIndex(line => line.search(PRINTED) >= 0) + 1), text].join(' ')
    return last ? [{ text, last, label, i }] : []
  })
  const at = priced.findLastIndex(({ text, last }) => last === sum && /\b(?:total|due|payable|to pay)\b/i.test(text))
  if (at < 0) return false
  // A browser prints the sums first where they float.
  const items = lines.findIndex(({ text }) => isItemsHeading(text))
  if (items > priced[at]!.i) return isOtherCharge(sum, [...lines.slice(items), ...lines.slice(0, items)])
  const [above, below] = [priced.slice(0, at), priced.slice(at + 1)]
  // A page ends and begins with the same sum.
  const isCarried = (line: number, sum: Pence) =>
    priced.some(({ text, last, i }) => i !== line && last === sum && /\b(?:brought|carried)\b|\b[bc]\/f/i.test(text))
  const isKeptBack = (text: string) => KEPT_BACK.test(text) && (!ABOUT_TAX.test(text) || MINUS.test(text) || /^\W*less\b/i.test(text))
  // A dash with a space on each side only stands before the price.
  const isEarlier = (text: string) => EARLIER.test(text) && !ABOUT_DEBTS.test(text) && !MINUS.test(text.replace(/ [-–] /, ' '))
  return (
    above.some(({ text, last, label, i }) => {
      const named = /\p{L}{2}/u.test(text) ? text : label
      // What is all of this invoice isn't more than that.
      return (
        isKeptBack(named) ||
        (!ABOUT_DEBTS.test(named) && (PAID_BEFORE.test(named) || (MINUS.test(text) && TAKEN_OFF.test(named)))) ||
        (last < sum && isEarlier(named) && !isCarried(i, last))
      )
    }) ||
    below.some(({ text, label, last }) => {
      if (last >= sum) return false
      if (INVOICED.test(label)) return PART.test(label) || MINUS.test(text) || /^\W*less\b|\b(?:already|previously)\b/i.test(text)
      return (PART.test(label) || isShare(text, last, sum)) && !(PAID.test(label) || MINUS.test(label) || isSettled(sum, below))
    })
  )
}

/** "Stage 1 – 30% £36.00" below "Total £120.00", unless it comes on top or off. */
function isShare(text: string, part: Pence, whole: Pence): boolean {
  const percent = /(\d{1,2}(?:\.\d+)?) ?%/.exec(text)?.[1]
  const isOther = /\b(?:VAT|tax|CIS|discount|retention|interest)\b/i.test(text) || LATER.test(text)
  return percent !== undefined && !isOther && Math.abs((whole * Number(percent)) / 100 - part) <= 1
}

/** "Total 120.00, Deposit 20.00, Second payment 30.00, Balance 70.00": the parts were paid. */
function isSettled(sum: Pence, below: readonly { text: string; last: Pence }[]): boolean {
  let left = sum
  return below.some(({ text, last }) => {
    if (left < sum && last === left && REST.test(text)) return true
    if (PART.test(text) || SETTLED.test(text)) left -= last
    return false
  })
}

/** Leaves open what can't be right, or may be something else than its label says. */
export function withoutDoubtful(
  fields: MoneyFields,
  others: Money,
  lines: readonly RecognisedLine[],
  /** The lines as they are seen: a file may hold all labels first, and then all amounts. */
  seen: readonly RecognisedLine[] = [],
): MoneyFields {
  const { netPence: net, totalPence: total } = fields
  const says = (words: RegExp) => lines.some(({ text }) => words.test(text))
  const lacksVat = fields.vatPence.status === 'missing' && says(WITHOUT_VAT) && !says(INCLUSIVE) && !says(NO_VAT)
  if (total.value !== null && (lacksVat || isOtherCharge(total.value, lines) || isOtherCharge(total.value, seen)))
    return { ...fields, netPence: net.value === null ? net : open(net), totalPence: open(total) }
  if (net.value !== null && fields.vatPence.value !== null && net.value + fields.vatPence.value === total.value) return fields
  // "Tax" is the VAT only as the difference of net and total. Tax may also be kept back from what is paid.
  const vat = fields.vatPence.evidence.some(({ text }) => /^(?:total )?tax\b/i.test(text)) ? open(fields.vatPence) : fields.vatPence
  if (total.value === null) return { ...fields, vatPence: vat }
  const [before, charged, sum] = [net.value, vat.value, total.value]

  const rankOf = ({ evidence }: Money) => Math.max(...evidence.map(({ rank = 0 }) => rank))
  const printed = new Set(lines.flatMap(({ text }) => text.match(PRINTED) ?? []).map(text => amount(text, true)))
  const dueMore = others.evidence.some(({ parsed }) => typeof parsed === 'number' && parsed > sum)
  const isTotalDoubtful = charged
    ? isNet(sum, charged) || (printed.has(sum + charged) && !printed.has(sum - charged))
    : rankOf(total) < 2 && dueMore
  const prices = lines.flatMap(({ text }) => [...text.matchAll(IN_POUNDS)].map(([, price = '']) => amount(price, true) ?? 0))
  const isPlain = total.evidence.every(({ text }) => !/£|GBP/i.test(text))
  const isOtherTotal = isPlain && prices.length > 0 && !prices.includes(sum) && prices.reduce((all, price) => all + price, 0) !== sum
  const tellsPayment = ({ text }: RecognisedLine) =>
    SETTLED.test(text.replace(/\bless\b(?=.{0,10}\bdiscount\b)/i, '')) &&
    !LATER.test(text) &&
    (text.match(PRINTED) ?? []).some(price => amount(price, true) !== 0)
  const isOnlyDue = rankOf(total) === 0 && lines.some(tellsPayment)

  const isNetDoubtful = () => {
    if (before === null) return false
    if (charged !== null || before > sum) return true
    // VAT that wasn't read is in this sum, too, unless the customer accounts for it.
    const hasVat = vat.evidence[0]?.parsed !== null && vat.evidence.some(({ parsed }) => parsed)
    if (before === sum) return hasVat || lines.some(({ text }) => INCLUSIVE.test(text))
    // What is missing is the VAT, unless it could as well be the delivery.
    return rankOf(net) < 2 && Math.abs(sum - before * 1.2) > 2
  }
  return {
    netPence: isNetDoubtful() ? open(net) : net,
    vatPence: charged !== null && charged > sum ? open(vat) : vat,
    totalPence: isTotalDoubtful || isOtherTotal || isOnlyDue || goesOn(sum, lines) ? open(total) : total,
  }
}
