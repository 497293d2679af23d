import { pounds } from '../../../shared/builders.ts'
import { today } from '../../../shared/business-date.ts'
import type { BusinessDate, DocumentKind, Line, StaffWork } from '../../../shared/records.ts'
import { decimal } from '../../../shared/money-math.ts'
import { inTwoWeeks } from '../../../shared/repeated-document.ts'
import type { VisibleDocument } from '../../../shared/state.ts'

/** A line as it is typed. Its numbers stay texts until the records read them. */
export interface EditorLine {
  description: string
  workDate: BusinessDate
  quantity: string
  price: string
  vat: string
  unit: Line['unit']
  /** The untouched first row of a new document: its unit and price follow the client. */
  _automaticUnit?: boolean
  /** The price that came from the client's hourly rate, until somebody types another. */
  _automaticRate?: string
}

/** A worker's hours behind a line as they are typed. Saved ones bring along what the records know of them. */
export interface EditorWork extends Partial<Omit<StaffWork, 'hours'>> {
  workerId: string
  lineIndex: number
  hours: string | number
  rateGBP?: string
}

/** The invoice or quotation that is being written. Its members keep their order, since it is compared as text. */
export interface Editor {
  id: string | null
  kind: DocumentKind
  clientId: string
  date: BusinessDate
  supply: BusinessDate
  showSupplyDate: boolean
  workPhoto?: string
  due: BusinessDate
  paymentMethodId: string
  staffWork: EditorWork[]
  workLocation: string
  discount: string
  discountValue: string
  discountType: string
  workerIds: string[]
  jobId: string
  separateSeries: boolean
  notes: string
  reference: string
  lines: EditorLine[]
  /** What stands in the search box for clients. */
  _clientLookup?: string
  /** The number of the document that this one repeats. */
  repeatSource?: string
  /** An issued invoice is edited for this reason, and only after the user has confirmed it. */
  financialReason?: string
  financialConfirmed?: boolean
}

/** A saved document, or a copy that isn't saved yet. */
export type Source = Omit<VisibleDocument, 'id'> & { id: string | null }

export function blank(kind: DocumentKind, clientId: string, paymentMethodId: string, line: EditorLine): Editor {
  const date = today()
  return {
    id: null,
    kind,
    clientId,
    date,
    supply: date,
    showSupplyDate: false,
    due: inTwoWeeks(),
    paymentMethodId,
    staffWork: [],
    workLocation: '',
    discount: '0',
    discountValue: '0',
    discountType: 'percent',
    workerIds: [],
    jobId: '',
    separateSeries: false,
    notes: '',
    reference: '',
    lines: [line],
  }
}

export const filled = (document: Source): Editor => ({
  id: document.id,
  kind: document.kind,
  clientId: document.clientId,
  date: document.date,
  supply: document.supply,
  showSupplyDate: document.showSupplyDate === true,
  ...(document.workPhoto && { workPhoto: document.workPhoto }),
  due: document.due,
  paymentMethodId: document.paymentMethodId || '',
  staffWork: structuredClone(document.staffWork ?? []),
  workLocation: document.workLocation || '',
  discount: String(document.discount),
  discountValue: String(document.discountValue ?? document.discount),
  discountType: document.discountType || 'percent',
  workerIds: [...(document.workerIds ?? [])],
  jobId: document.jobId || '',
  separateSeries: document.separateSeries,
  notes: document.notes,
  reference: document.reference,
  lines: document.lines.map(({ description, workDate = '', quantity, price, pricePence, vat, unit }) => ({
    description,
    workDate,
    quantity: String(quantity),
    // Older lines have no price in pence, and no unit.
    price: pounds(pricePence ?? decimal(price)),
    vat: String(vat),
    unit: unit ?? 'service',
  })),
})

/** Whether a line is as it was added. */
export const isUntouched = ({ description, workDate, quantity, price, _automaticRate }: EditorLine) =>
  !description && !workDate && quantity === '1' && (Number(price) === 0 || _automaticRate !== undefined)

/** Whether the last line was begun and left empty. It bills nothing, so it isn't saved, unless somebody's hours belong to it. */
export function endsEmpty({ lines, staffWork }: Pick<Editor, 'lines' | 'staffWork'>): boolean {
  const last = lines.at(-1)
  const hasHours = staffWork.some(({ lineIndex, hours }) => lineIndex === lines.length - 1 && Number(hours) !== 0)
  return lines.length > 1 && last !== undefined && isUntouched(last) && Number(last.price) === 0 && !hasHours
}

/** Takes a line out. Private worker hours belong to lines by their place, so they go with theirs or move up with it. */
export function removeLine(editor: Editor, index: number) {
  if (editor.lines.length < 2 || !editor.lines[index]) return
  editor.lines.splice(index, 1)
  editor.staffWork = editor.staffWork
    .filter(({ lineIndex }) => lineIndex !== index)
    .map(hours => (hours.lineIndex > index ? { ...hours, lineIndex: hours.lineIndex - 1 } : hours))
}
