import type { PageImage } from '../../shared/pdf-preview.ts'
import type { StatementReading } from '../../shared/source-documents.ts'
import type { PublicState, SourceDocumentView } from '../../shared/state.ts'
import type { Answers } from '../desktop.fake.ts'

const original = (
  kind: SourceDocumentView['kind'],
  name: string,
  date: string,
  more: Partial<SourceDocumentView> = {},
): SourceDocumentView => ({
  id: name.toLowerCase().replaceAll(/\W+/g, '-'),
  kind,
  date,
  createdAt: `${date || '2026-10-03'}T16:20:00.000Z`,
  name,
  type: name.endsWith('.pdf') ? 'application/pdf' : 'image/jpeg',
  size: 84_000,
  sha256: '0'.repeat(64),
  notes: '',
  status: 'unfilled',
  links: [],
  ...more,
})

const paid = { kind: 'payment', historical: false, date: '2026-09-30', amount: 9600, payer: 'E KOWALCZYK-THOMPSON' } as const

/** Statements of a business account and two receipts, one of them entered. */
export const sampleOriginals = (): SourceDocumentView[] => [
  original('receipt', 'Northern Timber 14 Oct.pdf', '2026-10-14'),
  original('receipt', 'IMG_4417.jpg', '', { notes: 'Fuel, card ending 4410' }),
  original('statement', 'Statement Aug 2026.pdf', '2026-08-31', { notes: 'Account 4417' }),
  original('statement', 'scan_0412.pdf', '', { notes: 'July, second page missing' }),
  original('statement', 'Statement Sept 2026.pdf', '2026-09-30', {
    notes: 'Account 4417',
    status: 'recorded',
    links: [
      {
        ...paid,
        id: 'paid-2026-09-30',
        documentId: 'INV-00129',
        clientId: 'ewa-kowalczyk-thompson',
        label: 'INV-00129',
        statementKey: 'ewa',
        statementReference: 'INV-00129',
        sourcePage: 1,
        existing: true,
      },
    ],
  }),
]

const PAPER = [
  '02 Sep  NOWAK ESTATES LTD',
  '04 Sep  J PATEL THANK YOU',
  '09 Sep  HARBOUR VALE INV-00131',
  '12 Sep  T RIDLEY HEDGE',
  '30 Sep  E KOWALCZYK-THOMPSON',
]

const pages = new Map<string, string>()

/** Something to look at in place of a page. */
function drawn(title: string): string {
  const known = pages.get(title)
  if (known) return known
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: 827, height: 1169 })
  const paper = canvas.getContext('2d')
  if (paper) {
    paper.fillStyle = '#ffffff'
    paper.fillRect(0, 0, canvas.width, canvas.height)
    paper.fillStyle = '#222222'
    paper.font = 'bold 30px sans-serif'
    paper.fillText(title, 70, 110)
    paper.font = '20px sans-serif'
    for (const [i, line] of PAPER.entries()) paper.fillText(line, 70, 190 + i * 44)
  }
  const page = canvas.toDataURL('image/png').slice('data:image/png;base64,'.length)
  pages.set(title, page)
  return page
}

/** One of three pages, as the main side draws them. */
export const drawnPage = (name: string, page = 1): PageImage & { name: string } => ({
  type: 'image/png',
  data: drawn(name),
  width: 827,
  height: 1169,
  page,
  pages: 3,
  engine: 'canvas',
  name,
})

export function originalAnswers(state: () => PublicState): Answers {
  const find = (id: string) => state().data.sourceDocuments?.find(document => document.id === id)
  const nameOf = (id: string) => find(id)?.name ?? ''
  const line = (
    key: string,
    date: string,
    amount: number,
    payer: string,
    numbers: string[],
    strong = false,
  ): StatementReading['rows'][0] => ({
    key,
    page: 1,
    date,
    amount,
    payer,
    reference: '',
    reviewRequired: false,
    linked: false,
    suggestions: state()
      .data.documents.filter(({ number }) => numbers.includes(number ?? ''))
      .map(({ id, clientId, number, client }) => ({
        id,
        clientId,
        number: number ?? '',
        name: client.name,
        historical: false,
        score: 50,
        strong,
        existing: 0,
      })),
  })
  return {
    'source-content': id => ({ type: 'image/png', data: drawn(nameOf(id)), name: nameOf(id) }),
    'source-page-image': ({ id, page }) => drawnPage(nameOf(id), page),
    'source-upload': ({ kind }) => ({ state: state(), id: kind === 'receipt' ? 'img_4417-jpg' : 'scan_0412-pdf', alreadySaved: true }),
    'source-details-save': () => state(),
    'source-original-export': () => true,
    'source-pack-export': ({ ids = [] }) => ({ count: ids.length, unfilled: 0 }),
    'source-images-pdf': ({ ids = [] }) => ({ count: ids.length }),
    'statement-payment-rows': () => ({
      rejected: 1,
      unread: [{ text: 'S? Sep RIVERSIDE DENTAL', amount: 12000 }],
      warnings: 0,
      nonSterling: false,
      rows: [
        line('nowak', '2026-09-02', 98720, 'NOWAK ESTATES LTD', []),
        line('patel', '2026-09-04', 48000, 'J PATEL', ['INV-00127', 'INV-00130']),
        line('harbour', '2026-09-09', 184200, 'HARBOUR VALE INV-00131', ['INV-00131'], true),
        line('ewa', '2026-09-30', 9600, 'E KOWALCZYK-THOMPSON', ['INV-00129']),
      ],
    }),
    'source-operation-review': ({ kind, amount = '0', date = '', documentId, payer, note, sourceDocumentId }) => {
      const pence = Math.round(Number(amount) * 100)
      const invoice = state().data.documents.find(({ id }) => id === documentId)
      const about = { token: 'token', date, amount: pence, sourceName: nameOf(sourceDocumentId) }
      if (kind === 'expense') {
        const money = { vat: 0, net: pence, category: 'Materials', balanceBefore: null, balanceAfter: null }
        return { ...about, ...money, kind: 'expense', clientName: '', invoice: '' }
      }
      return {
        ...about,
        kind: 'payment',
        clientName: invoice?.client.name ?? '',
        invoice: invoice?.number ?? '',
        balanceBefore: invoice?.total ?? 0,
        balanceAfter: (invoice?.total ?? 0) - pence,
        payer: payer ?? '',
        statementReference: typeof note === 'string' ? note : '',
      }
    },
    'source-operation-confirm': ({ kind }) => ({
      ...(kind === 'expense' ? { kind: 'expense', id: 'new' } : { kind: 'payment', id: 'new', documentId: 'INV-00131' }),
      state: state(),
    }),
  }
}
