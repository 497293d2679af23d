// What a document says it costs. Amounts count only where they are in pounds, and only with a label that names them.
import type { Evidence, PreviewField, PreviewFields, RecognisedLine, Region } from '../shared/document-preview.ts'
import type { Pence } from '../shared/records.ts'
import { ambiguous, missing } from './readings.ts'

export type MoneyFields = Pick<PreviewFields, 'netPence' | 'vatPence' | 'totalPence'>

const AMOUNT = /^((?:£|GBP)\s*)?(\d{1,9}|\d{1,3}(?:,\d{3}){1,2})\.(\d\d)(\s+GBP)?$/i

/** The pence of a text that is an amount and nothing else. */
export function amount(text: string, assumeGBP: boolean): Pence | null {
  const [, before, pounds, pence, after] = AMOUNT.exec(text) ?? []
  return pounds && (assumeGBP || before || after) ? Number(pounds.replaceAll(',', '')) * 100 + Number(pence) : null
}

const WITH_PENCE = /\d\.\d\d(?!\d)/
const WHOLE_POUNDS = /£ ?\d[\d,]*(?![\d%]|[.,]\d)/g

/** Adds ".00" to the prices of a document that has no pence anywhere. Beside others, "£30" is mostly a rate. */
export const withPence = <L extends RecognisedLine>(lines: readonly L[]): readonly L[] =>
  lines.some(({ text }) => WITH_PENCE.test(text))
    ? lines
    : lines.map(line => ({ ...line, text: line.text.replaceAll(WHOLE_POUNDS, '$&.00') }))

// ---- Currency

const STERLING = /£|\bGBP(?=\b|\d)/i
const FOREIGN = /[€$¥₹₽₴₺₪₩฿]|\b(?:EUR|USD|AUD|CAD|NZD|JPY|CHF)(?=\b|\d)/i
/** Codes that are words or names in small letters. */
const FOREIGN_CODE = /\b(?:AED|BRL|CNY|CZK|DKK|HKD|HUF|ILS|INR|MXN|NOK|PLN|RUB|SEK|SGD|THB|UAH|ZAR)(?=\b|\d)|\d\s?(?:zł|Kč|kr\b)/
const isForeign = (text: string) => FOREIGN.test(text) || FOREIGN_CODE.test(text)

const DECLARATION = /^(?:(?:invoice|receipt|document|transaction)\s+)?currency(?:\s+code(?!\S))?(?:\s*[:=-]\s*|\s+(?!code$))(\S.*)$/i
const DECLARED_STERLING = /^(?:£|(?:GBP|pounds?\s+sterling|british\s+pounds?|sterling)(?=$|[\s,(]))/i
const PRICED_ABROAD = /\b(?:amounts?|prices|totals?|values|figures)\b[^.]{0,40}\bin\s+(?:us\s+|u\.s\.\s+)?(?:euros?|dollars)\b/i

/** Whether a document says that it is in another currency than pounds. */
export function nonSterlingDeclaration(lines: readonly RecognisedLine[]): boolean {
  const total = lines.findIndex(({ text }) => STERLING.test(text) && WITH_PENCE.test(text) && labelled(text)?.field === 'totalPence')
  return lines.some(({ text }, i) => {
    const declared = DECLARATION.exec(text)?.[1]
    // "Total in euros €140.00", below what is owed in pounds, only helps to compare.
    const isConverted = total >= 0 && total < i && WITH_PENCE.test(text)
    return (declared !== undefined && !DECLARED_STERLING.test(declared)) || (PRICED_ABROAD.test(text) && !isConverted)
  })
}

// ---- Labels

interface Label {
  field: keyof MoneyFields
  /** 2 names the amount exactly, 1 in general. 0 counts only where nothing else does. */
  rank: 0 | 1 | 2
  supplierVat?: true
  wording: RegExp
}

const VAT = '(?:VAT|sales\\s+tax)'
const RATE = '\\(?\\d{1,2}(?:\\.\\d{1,2})?\\s*%\\)?'
const GBP = '(?:\\s*\\(?GBP\\)?)'
const WITH_VAT = '(?:incl?(?:uding|usive|\\.)?(?:\\s+of)?)\\s+VAT'
const WITHOUT_VAT = '(?:excl?(?:uding|usive|\\.)?(?:\\s+of)?|ex\\.?|before|less)\\s+VAT'
const label = (field: keyof MoneyFields, rank: Label['rank'], wording: string, supplierVat?: true): Label => ({
  field,
  rank,
  ...(supplierVat && { supplierVat }),
  wording: new RegExp(`^(?:${wording})(?=$|[\\s:£(])`, 'i'),
})

/** Tried in this order. */
const LABELS: readonly Label[] = [
  label('vatPence', 2, '(?:total\\s+)?VAT\\s+charged(?:\\s+by(?:\\s+the)?\\s+supplier)?', true),
  label('netPence', 2, 'total\\s+(?:before|excluding|excludes|excl?\\.?)\\s+VAT|net(?:\\s+(?:amount|total|value))?'),
  label('netPence', 1, 'sub\\s*total'),
  label('vatPence', 2, `total\\s+${VAT}|VAT\\s+(?:total|amount)|sales\\s+tax\\s+total`),
  label('vatPence', 1, `${VAT}\\s*${RATE}`),
  label('vatPence', 1, VAT),
  label(
    'totalPence',
    2,
    `invoice\\s+(?:total|amount)(?:\\s+incl?(?:uding|\\.)?\\s+VAT)?|(?:grand|gross)\\s+total|total\\s+(?:amount\\s*)?\\(?GBP\\)?|total\\s+incl?(?:uding|\\.)?\\s+VAT`,
  ),
  label('totalPence', 1, 'total'),
  // What stands on most invoices besides. Where one of the above is there, too, these change nothing.
  label(
    'netPence',
    0,
    `sub-total|subtotal\\s+\\(after\\s+discount\\)|total\\s+net(?:\\s+amount)?|(?:sub-?\\s*total|total|amount)\\s+\\(?${WITHOUT_VAT}\\)?${GBP}?|net(?:\\s+(?:amount|total))?${GBP}`,
  ),
  label(
    'vatPence',
    0,
    `(?:total\\s+)?${VAT}\\s*(?:(?:@|at)\\s*)?${RATE}(?:\\s+on\\s+£?[\\d,]+\\.\\d\\d)?|${RATE}\\s+VAT|(?:total\\s+)?VAT${GBP}|(?:total\\s+)?tax(?:\\s+(?:amount|total))?(?:\\s*${RATE})?`,
  ),
  label(
    'totalPence',
    0,
    `to\\s+pay${GBP}?|(?:invoice\\s+)?(?:total|amount|balance)\\s+(?:amount\\s+)?(?:now\\s+)?(?:due|payable|to\\s+pay)${GBP}?|(?:grand\\s+total|invoice\\s+total|total|amount|gross)\\s+\\(?${WITH_VAT}\\)?${GBP}?|(?:invoice|grand|gross)\\s+total${GBP}|GBP\\s+total|total\\s+amount|gross\\s+amount|total\\s+gross`,
  ),
]

const VALUE = /^(?:$|£|GBP(?=[\s\d])|[\d,]+\.\d\d(?!\s*%))/i

/** What an amount's label is followed by; nothing where the text is no such label. */
function labelled(text: string): (Label & { raw: string }) | undefined {
  for (const row of LABELS) {
    const found = row.wording.exec(text)?.[0]
    if (found === undefined) continue
    const raw = text.slice(found.length).trimStart().replace(/^:\s*/, '')
    if (VALUE.test(raw)) return { ...row, raw }
  }
  return undefined
}

export const isInvoiceAmountLabel = (text: string): boolean => labelled(text) !== undefined

// ---- Places

interface Box {
  left: number
  right: number
  center: number
  height: number
}

/** A line, with its place where that is known. */
type Line = RecognisedLine & { region?: Region }

function bounds({ region }: Pick<Line, 'region'>): Box | null {
  if (!region) return null
  const [xs, ys] = [region.map(([x]) => x), region.map(([, y]) => y)]
  const [top, bottom] = [Math.min(...ys), Math.max(...ys)]
  return { left: Math.min(...xs), right: Math.max(...xs), center: (top + bottom) / 2, height: bottom - top }
}

/** More amounts than this side by side are a price list, which no label belongs to. */
const CROWDED = 64

interface Cell {
  text: string
  box: Box
}

/** Finds what stands at the height of a line, without a look at the whole page for each of them. */
function besides(segments: readonly Line[]): (line: Line) => Cell[] {
  const bands = new Map<number, Cell[]>()
  const bandOf = (page: number, { center }: Box) => page * 1000 + Math.floor(center * 100)
  for (const line of segments) {
    const box = bounds(line)
    if (!box) continue
    const band = bands.get(bandOf(line.page, box)) ?? []
    bands.set(bandOf(line.page, box), band)
    if (band.length <= CROWDED) band.push({ text: line.text, box })
  }
  return line => {
    const box = bounds(line)
    if (!box || box.height <= 0) return []
    const own = bandOf(line.page, box)
    const near = [own - 1, own, own + 1].map(band => bands.get(band) ?? []).filter(({ length }) => length <= CROWDED)
    return near.flat().filter(cell => {
      const apart = Math.min(0.012, 0.55 * Math.max(box.height, cell.box.height))
      return Math.abs(cell.box.center - box.center) <= apart
    })
  }
}

/** A price in any currency. */
const isPrice = (text: string) => amount(text, true) !== null || (isForeign(text) && /\d/.test(text) && !/[a-z]{4}/i.test(text))

/** Finds the amounts to the right of a label. None where the label is only a word of a longer text, or the amounts are in two currencies. */
function amountsBeside(segments: readonly Line[]): (label: Line) => string[] {
  const prices = besides(segments.filter(({ text }) => isPrice(text)))
  const words = besides(segments.filter(({ text }) => /[a-z]/i.test(text) && !isPrice(text) && !/^\(?GBP\)?:?$/i.test(text)))
  return label => {
    const box = bounds(label)
    const found = box ? prices(label).filter(cell => cell.box.left >= box.right - 0.002) : []
    if (!box || found.length === 0 || found.some(({ text }) => amount(text, true) === null)) return []
    const isWord = words(label).some(({ box: other }) => {
      const gap = Math.max(box.left - other.right, other.left - box.right)
      // The width of a letter; heights are fractions of the longer side of the page.
      return gap > -0.002 && gap < 1.4 * box.height
    })
    return isWord ? [] : found.map(({ text }) => text)
  }
}

// ---- The three amounts

type Candidate = Evidence<Pence> & { raw: string; parsed: Pence | null; rank: number }
interface Found {
  field: keyof MoneyFields
  candidate: Candidate
}

const REVERSE_CHARGE = 'reverse[\\s-]+charge'
const DENIED = new RegExp(
  `\\b(?:no|without)\\s+(?:domestic\\s+)?${REVERSE_CHARGE}|${REVERSE_CHARGE}\\s*(?:[:–-]\\s*)?(?:does\\s+not\\s+apply|doesn['’]t\\s+apply|(?:is\\s+)?not\\s+appli(?:cable|ed)|excluded)`,
  'gi',
)
const CHARGED_TO_BUYER = new RegExp(REVERSE_CHARGE, 'i')
const RATE_LABEL = new RegExp(`^${VAT}\\s*\\(?(\\d{1,2}(?:\\.\\d{1,2})?)\\s*%\\)?(?=$|[\\s:£])`, 'i')

/** Amounts whose labels say "due" or "payable": mostly the total, but less where something was paid, and more where something is left. */
export const amountsDue = (lines: readonly Line[], segments: readonly Line[] = lines): PreviewField<Pence> =>
  ambiguous(
    candidatesOf(lines, segments).flatMap(({ field, candidate }) => (field === 'totalPence' && candidate.rank === 0 ? [candidate] : [])),
  )

/** Reads what a document charges. `segments` are its texts with their places, where those are known. */
export function reviewMoney(lines: readonly Line[], segments: readonly Line[] = lines): MoneyFields {
  const candidates = candidatesOf(lines, segments)
  const reverseCharge = lines.find(({ text }) => CHARGED_TO_BUYER.test(text.replace(DENIED, '')))
  const of = (field: keyof MoneyFields) => candidates.flatMap(found => (found.field === field ? [found.candidate] : []))
  const all = of('vatPence')
  const charged = reverseCharge ? all.filter(({ supplierVat }) => supplierVat) : all
  return {
    netPence: decide(of('netPence')),
    // What the customer accounts for is no VAT that the supplier has charged.
    vatPence:
      reverseCharge && charged.length === 0
        ? ambiguous([{ ...reverseCharge, raw: reverseCharge.text, parsed: null, rank: 2 }, ...all])
        : decide(charged, conflictingRates),
    totalPence: decide(of('totalPence')),
  }
}

/** The last row of a table with columns for net, VAT and total. */
const SUM_ROW = ['netPence', 'vatPence', 'totalPence'] as const
const THREE = /^((?:£ ?)?[\d,]+\.\d\d) ((?:£ ?)?[\d,]+\.\d\d) ((?:£ ?)?[\d,]+\.\d\d)$/

function isSumRow({ field }: Label, raws: readonly string[]): boolean {
  const [net = NaN, vat = NaN, total] = raws.map(raw => amount(raw, true) ?? NaN)
  return field === 'totalPence' && raws.length === 3 && net + vat === total && vat * 5 <= net + 100
}

function candidatesOf(lines: readonly Line[], segments: readonly Line[]): Found[] {
  if (nonSterlingDeclaration(lines)) return []
  const assumed = lines.some(({ text }) => STERLING.test(text)) && !lines.some(({ text }) => isForeign(text))
  const candidate = (line: Line, { field, rank, supplierVat }: Label, raw: string): Found[] => {
    const inPounds = assumed || STERLING.test(line.text)
    return inPounds ? [{ field, candidate: { ...line, raw, parsed: amount(raw, true), rank, ...(supplierVat && { supplierVat }) } }] : []
  }
  const inline = lines.flatMap(line => {
    const found = labelled(line.text)
    if (!found?.raw) return []
    const row = THREE.exec(found.raw)?.slice(1) ?? []
    return isSumRow(found, row)
      ? SUM_ROW.flatMap((field, i) => candidate(line, { ...found, field }, row[i]!))
      : candidate(line, found, found.raw)
  })
  const beside = amountsBeside(segments)
  const apart = segments.flatMap(segment => {
    const found = labelled(segment.text)
    if (found?.raw !== '') return []
    const raws = beside(segment)
    const isRow = isSumRow(found, raws)
    return raws.flatMap((raw, i) =>
      candidate({ ...segment, text: `${segment.text} ${raw}` }, isRow ? { ...found, field: SUM_ROW[i]! } : found, raw),
    )
  })
  return [...inline, ...apart]
}

type Conflicts = (value: Pence, weaker: readonly Candidate[]) => readonly Candidate[]

function decide(candidates: readonly Candidate[], conflicts: Conflicts = () => []): PreviewField<Pence> {
  const rank = Math.max(...candidates.map(candidate => candidate.rank))
  const chosen = candidates.filter(candidate => candidate.rank === rank)
  const [first, ...others] = chosen
  if (!first) return missing()
  const value = first.parsed
  const weaker = candidates.filter(candidate => candidate.rank < rank && candidate.rank > 0 && candidate.parsed !== null)
  const against = value === null ? [] : conflicts(value, weaker)
  const evidence = [first, ...against, ...others]
  return value === null || against.length > 0 || others.some(({ parsed }) => parsed !== value)
    ? ambiguous(evidence)
    : { status: 'suggested', value, evidence }
}

/** Amounts of single VAT rates that can't be parts of this VAT. A rate that is printed twice counts once. */
const conflictingRates: Conflicts = (value, weaker) => {
  const above = weaker.filter(({ parsed }) => parsed! > value)
  if (above.length > 0) return above
  const rates = new Map<number, Candidate>()
  for (const candidate of weaker) {
    const rate = RATE_LABEL.exec(candidate.text)?.[1]
    if (rate === undefined) continue
    const known = rates.get(Number(rate))
    if (!known || candidate.parsed! > known.parsed!) rates.set(Number(rate), candidate)
  }
  const parts = [...rates.values()]
  return parts.reduce((sum, { parsed }) => sum + parsed!, 0) > value ? parts : []
}
