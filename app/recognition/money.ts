// The amounts of an invoice or receipt, and what says so. One is proposed only where everything that names it agrees.
import type { Evidence, PreviewField, PreviewFields, RecognisedLine, Region, Segment } from '../shared/document-preview.ts'
import type { Pence } from '../shared/records.ts'

type Line = RecognisedLine & { region?: Region }
type MoneyField = 'netPence' | 'vatPence' | 'totalPence'
type Candidate = Evidence<Pence> & { raw: string; parsed: Pence | null; rank: number }

const POUNDS = /^(?:(?:£|gbp)\s*)?(\d{1,9}|\d{1,3}(?:,\d{3}){1,2})\.(\d\d)(?:\s+gbp)?$/i

/** Pence of a text that is an amount and nothing else. Without a mark of its own it counts only where pounds can be assumed. */
export function amount(text: string, assumeGBP: boolean): Pence | null {
  const [, pounds = '', pence = ''] = POUNDS.exec(text) ?? []
  if (!pounds || !(assumeGBP || /£|gbp/i.test(text))) return null
  return Number(pounds.replaceAll(',', '')) * 100 + Number(pence)
}

/** Where a line stands on its page. */
export function bounds({ region }: Line) {
  if (!region) return null
  const [xs, ys] = [region.map(([x]) => x), region.map(([, y]) => y)]
  const [top, bottom] = [Math.min(...ys), Math.max(...ys)]
  return { left: Math.min(...xs), right: Math.max(...xs), center: (top + bottom) / 2, height: bottom - top }
}

// ---- Currency

const isSterling = (text: string) => /£|\bgbp(?:\b|(?=\d))/i.test(text)
const isForeign = (text: string) => /[€$¥]|\b(?:eur|usd|aud|cad|nzd|jpy|chf)(?:\b|(?=\d))/i.test(text)

const DECLARATION = /^(?:(?:invoice|receipt|document|transaction)\s+)?currency(?:\s+code)?(?:\s*[:=-]\s*|\s+)(\S.*)$/i
const STERLING = /^(?:£|(?:gbp|pounds? sterling|british pounds?|sterling)(?=$|[\s,(]))/i

/** Whether a document says that its amounts are in another currency. */
export const nonSterlingDeclaration = (lines: readonly RecognisedLine[]): boolean =>
  lines.some(({ text }) => {
    const value = DECLARATION.exec(text)?.[1]
    return value !== undefined && !STERLING.test(value)
  })

// ---- Labels

interface Label {
  field: MoneyField
  /** 2 says more than 1. A label of rank 0 only counts where no other names that amount. */
  rank: 0 | 1 | 2
  supplierVat?: true
}

const RATE = String.raw`(?:vat|sales tax)\s*\(?\d{1,2}(?:\.\d{1,2})?\s*%\)?`

const LABELS: readonly (readonly [wording: RegExp, label: Label])[] = (
  [
    [String.raw`(?:total\s+)?vat\s+charged(?:\s+by(?:\s+the)?\s+supplier)?`, { field: 'vatPence', rank: 2, supplierVat: true }],
    [
      String.raw`total\s+(?:before|excluding|excludes|excl\.?|exc\.?)\s+vat|net(?:\s+(?:amount|total|value))?`,
      { field: 'netPence', rank: 2 },
    ],
    [String.raw`sub\s*total`, { field: 'netPence', rank: 1 }],
    [String.raw`total\s+vat|total\s+sales tax|vat\s+total|vat\s+amount|sales tax\s+total`, { field: 'vatPence', rank: 2 }],
    [RATE, { field: 'vatPence', rank: 1 }],
    ['vat|sales tax', { field: 'vatPence', rank: 1 }],
    [
      String.raw`invoice (?:total|amount)(?:\s+(?:incl\.? vat|including vat))?|(?:grand|gross) total|total\s+\(?gbp\)?|total\s+(?:including|incl\.?)\s+vat|total\s+amount\s*\(gbp\)`,
      { field: 'totalPence', rank: 2 },
    ],
    ['total', { field: 'totalPence', rank: 1 }],
    [String.raw`(?:vat|sales tax)\s*@\s*\d{1,2}(?:\.\d{1,2})?\s*%`, { field: 'vatPence', rank: 0 }],
    [String.raw`total\s+(?:due|payable)|amount\s+(?:due|payable)`, { field: 'totalPence', rank: 0 }],
  ] as const
).map(([wording, label]) => [new RegExp(String.raw`^(?:${wording})(?=$|[\s:£(])`, 'i'), label])

/** What may stand after a label: an amount, at least at first sight. Net 30 days isn't one, nor is VAT 20%. */
const VALUE = /^(?:$|£|gbp(?=\s|\d)|[\d,]+\.\d\d(?!\s*%))/i

function labelOf(text: string): (Label & { raw: string; length: number }) | undefined {
  for (const [wording, label] of LABELS) {
    const [found] = wording.exec(text) ?? []
    if (found === undefined) continue
    const raw = text.slice(found.length).replace(/^\s*:?\s*/, '')
    if (VALUE.test(raw)) return { ...label, raw, length: found.length }
  }
  return undefined
}

/** Whether a text is, or begins with, the name of an amount. */
export const isInvoiceAmountLabel = (text: string): boolean => labelOf(text) !== undefined

// ---- Reverse charge

const NOT_REVERSED =
  /\b(?:no|without)\s+(?:domestic\s+)?reverse[\s-]+charge|reverse[\s-]+charge\s*[:–-]?\s*(?:does not apply|doesn['’]t apply|(?:is )?not (?:applicable|applied)|excluded)/gi

const isReverseCharge = ({ text }: RecognisedLine) => /reverse[\s-]+charge/i.test(text.replace(NOT_REVERSED, ''))

// ---- The review

/** Amounts that stand near the height of a label, found without comparing every label with every amount. */
const bandOf = (page: number, center: number) => page * 1000 + Math.floor(center * 100)
const CROWDED = 64

type Admit = (field: MoneyField, line: Line, found: { raw: string; rank: number; supplierVat?: true }) => void

/** Labels with their amounts further to the right. */
function pairs(segments: readonly Line[], admit: Admit) {
  const bands = new Map<number, { cell: Line; box: NonNullable<ReturnType<typeof bounds>> }[]>()
  for (const cell of segments) {
    const box = bounds(cell)
    if (!box || amount(cell.text, true) === null) continue
    const key = bandOf(cell.page, box.center)
    const band = bands.get(key) ?? []
    bands.set(key, band)
    if (band.length <= CROWDED) band.push({ cell, box })
  }
  for (const segment of segments) {
    const box = bounds(segment)
    const label = box && box.height > 0 ? labelOf(segment.text) : undefined
    if (!box || !label || label.raw) continue
    const own = bandOf(segment.page, box.center)
    for (const band of [own - 1, own, own + 1].map(key => bands.get(key) ?? [])) {
      // A dense table of prices says nothing about a single label.
      if (band.length > CROWDED) continue
      for (const { cell, box: other } of band) {
        const isLevel = Math.abs(other.center - box.center) <= Math.min(0.012, 0.55 * Math.max(box.height, other.height))
        if (isLevel && other.left >= box.right - 0.002) {
          admit(label.field, { ...segment, text: `${segment.text} ${cell.text}` }, { ...label, raw: cell.text })
        }
      }
    }
  }
}

const rateOf = (text: string) => Number(new RegExp(String.raw`^${RATE}(?=$|[\s:£])`, 'i').exec(text)?.[0].match(/[\d.]+/)?.[0])

/** Rows of VAT that can't be parts of the VAT that was found. */
function conflicts(all: readonly Candidate[], rank: number, vat: Pence): Candidate[] {
  const rows = all.filter(row => row.rank < rank && row.rank > 0 && row.parsed !== null)
  const larger = rows.filter(({ parsed }) => (parsed ?? 0) > vat)
  if (larger.length > 0) return larger
  // A rate may be printed in the text and in the table.
  const byRate = new Map<number, Candidate>()
  for (const row of rows) {
    const rate = rateOf(row.text)
    const kept = byRate.get(rate)
    if (!Number.isNaN(rate) && (!kept || (row.parsed ?? 0) > (kept.parsed ?? 0))) byRate.set(rate, row)
  }
  const parts = [...byRate.values()]
  return parts.reduce((sum, { parsed }) => sum + (parsed ?? 0), 0) > vat ? parts : []
}

function decide(field: MoneyField, all: readonly Candidate[]): PreviewField<Pence> {
  const rank = Math.max(...all.map(candidate => candidate.rank))
  const chosen = all.filter(candidate => candidate.rank === rank)
  const [first, ...others] = chosen
  if (!first) return { status: 'missing', value: null, evidence: [] }
  const value = first.parsed
  const contrary = field === 'vatPence' && value !== null ? conflicts(all, rank, value) : []
  const evidence = [first, ...contrary, ...others]
  if (value === null || contrary.length > 0 || chosen.some(({ parsed }) => parsed !== value))
    return { status: 'ambiguous', value: null, evidence }
  return { status: 'suggested', value, evidence }
}

/** After a part payment, what is due isn't what was billed. */
const isPartPaid = ({ text }: RecognisedLine) => /\b(?:paid|deposit|received|credit(?:ed)?|brought forward|previous balance)\b/i.test(text)

/** Reads net, VAT and total of a document. */
export function reviewMoney(lines: readonly Line[], segments: readonly (Line | Segment)[] = lines): Pick<PreviewFields, MoneyField> {
  const isOther = nonSterlingDeclaration(lines)
  const assumeGBP = !isOther && lines.some(({ text }) => isSterling(text)) && !lines.some(({ text }) => isForeign(text))
  const found: Record<MoneyField, Candidate[]> = { netPence: [], vatPence: [], totalPence: [] }
  const admit: Admit = (field, line, { raw, rank, supplierVat }) => {
    const inPounds = assumeGBP || isSterling(line.text)
    if (isOther || !inPounds) return
    found[field].push({ ...line, raw, parsed: amount(raw, true), rank, ...(supplierVat && { supplierVat }) })
  }
  for (const line of lines) {
    const label = labelOf(line.text)
    if (label?.raw) admit(label.field, line, label)
  }
  pairs(segments, admit)
  if (lines.some(isPartPaid)) found.totalPence = found.totalPence.filter(({ rank }) => rank > 0)

  return {
    netPence: decide('netPence', found.netPence),
    vatPence: vat(lines.find(isReverseCharge), found.vatPence),
    totalPence: decide('totalPence', found.totalPence),
  }
}

/** Under the reverse charge the customer accounts for VAT. What is printed then isn't what the supplier charged, unless it says so. */
function vat(reversed: Line | undefined, all: readonly Candidate[]): PreviewField<Pence> {
  if (!reversed) return decide('vatPence', all)
  const charged = all.filter(({ supplierVat }) => supplierVat)
  if (charged.length > 0) return decide('vatPence', charged)
  return { status: 'ambiguous', value: null, evidence: [{ ...reversed, raw: reversed.text, rank: 2 }, ...all] }
}
