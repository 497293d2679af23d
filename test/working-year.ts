// A business in the middle of its year, as its screens get it on 15 October 2026: late invoices, quotations and jobs at every
// point of their course, a closed quarter, repeats that are due. All of it was entered by the program's own rules.
import { canonical } from '../app/records/work/work.ts'
import { business, changed, draft, last, setDay } from '../app/main/sample.fake.ts'
import { projectRecords } from '../app/main/page/projected-records.ts'
import { issue } from '../app/records/documents/issuing.ts'
import type { DocumentInput } from '../app/records/documents/drafts.ts'
import { overview } from '../app/records/figures/overview.ts'
import { payment } from '../app/records/payments/payments.ts'
import type { ActionName, FormInput } from '../app/shared/operations/index.ts'
import type { DashboardOverview, ProjectedRecords } from '../app/shared/state.ts'
import { addWorkerFigures } from '../app/staff/projection.ts'
import { addSummaries } from '../app/workflow/projection.ts'

interface WorkingYear {
  data: ProjectedRecords
  overview: DashboardOverview
  ids: Record<'client' | 'job' | 'quote' | 'expense' | 'reversed' | 'repeat' | 'note', string>
}

const PDF = { name: 'receipt.pdf', type: 'application/pdf', data: Buffer.from('%PDF-1.7').toString('base64') }

export function workingYear(): WorkingYear {
  setDay('2026-09-14')
  let records = business({ vatRegistered: true, vatNumber: 'GB123456789' })
  records.preferences.uiMode = 'full'
  const enter = (action: ActionName, input: FormInput) => {
    records = changed(records, action, input)
  }
  enter('client', { name: 'Northgate Dental Practice', address: '22 Church Street, York', email: 'desk@northgate.example' })
  const client = last(records.clients).id
  enter('client-site', { id: client, site: { name: 'Car park', address: 'Church Street, York', notes: '' } })
  const contact = { name: 'Jo Marsh', role: 'practice manager', email: 'jo@example.com', phone: '01904 000111' }
  enter('client-details', { id: client, notes: 'Never before nine: patients park there.', contact })

  const write = (description: string, price: number, more: DocumentInput) =>
    draft(records, { clientId: client, lines: [{ description, quantity: 1, price, vat: 20 }], ...more }).id
  const quote = (description: string, date: string, expiryDate: string) =>
    write(description, 2040, { kind: 'quote', date, due: expiryDate, supply: date, expiryDate })

  const accepted = quote('Hedge replanting, car park', '2026-09-14', '2026-10-14')
  issue(records, accepted)
  enter('quote-state', { id: accepted, state: 'accepted' })
  enter('quote-job', { id: accepted })
  const job = last(records.jobs).id
  enter('job-save', { id: job, status: 'active', plannedStart: '2026-09-21', dueDate: '2026-10-30', notes: 'The side gate is open.' })
  issue(records, quote('Fence, 18 metres', '2026-08-03', '2026-09-02'))
  const sent = quote('Courtyard planting', '2026-10-12', '2026-11-11')
  issue(records, sent)
  enter('quote-state', { id: sent, state: 'sent' })
  quote('Orchard pruning', '2026-10-11', '2026-11-10')

  const late = write('Hedge replanting, first part', 513, { date: '2026-09-24', due: '2026-10-08', jobId: job })
  const weekly = write('Grounds, weekly care', 1535, { date: '2026-10-02', due: '2026-10-30' })
  issue(records, late)
  issue(records, weekly)
  setDay('2026-10-01')
  payment(records, late, { amount: '300', date: '2026-10-01' })
  setDay('2026-10-15')
  enter('job-save', { name: 'Patio, 9 Mill Lane', clientId: 'acme', address: '9 Mill Lane', status: 'completed' })
  enter('job-save', { name: 'New lawn', clientId: 'acme', address: '', plannedStart: '2026-11-16' })

  enter('worker', { name: 'Sam Okafor', rate: '14', start: '2025-04-01', leaveYear: '2026-01-01', weeklyHours: '40', active: true })
  const workerId = last(records.workers).id
  enter('timesheet', { workerId, date: '2026-09-29', hours: '8', rate: '14', jobId: job, notes: 'Planted the hedge' })

  const spend = (date: string, description: string, amount: string, more: FormInput = {}) => {
    enter('expense-save', {
      date,
      description,
      supplier: 'Northern Timber',
      category: 'Materials',
      amount,
      vat: '0',
      taxPaid: true,
      ...more,
    })
    return last(records.expenses).id
  }
  const reversed = spend('2026-09-17', 'Fence posts, 20', '81.20', { attachment: PDF })
  spend('2026-09-21', 'Timber, screws and fixings', '211.74', { attachment: PDF, jobId: job, directKind: 'materials' })
  enter('expense-reverse', { id: reversed, date: '2026-10-02', reason: 'Returned', confirm: true })
  spend('2026-10-09', 'Hire of a mini digger', '264', { taxPaid: false })
  const expense = spend('2026-10-14', 'Topsoil, 3 tonnes', '384', {
    vat: '64',
    vatEligible: true,
    paymentMethod: 'Card',
    notes: 'Two trips',
  })
  enter('period-lock', { from: '2026-07-01', to: '2026-09-30', reason: 'VAT return sent' })
  enter('tax-reminder', { title: 'VAT return, July to September', due: '2026-11-07' })

  enter('recurring', { id: late, frequency: 'weekly', next: '2026-10-01' })
  const repeat = last(records.recurring).id
  enter('recurring', { id: weekly, frequency: 'monthly', next: '2026-10-31' })
  enter('recurring-toggle', { id: last(records.recurring).id })

  const entry = { authorId: 'owner', pinned: false, shared: false, completed: false, dismissed: false, linkId: '', updatedAt: '' } as const
  records.notebook.push(
    {
      ...entry,
      id: 'chase',
      kind: 'reminder',
      text: 'Chase Northgate',
      due: '2026-10-15T08:00:00.000Z',
      priority: 'high',
      linkType: 'client',
    },
    { ...entry, id: 'gate', kind: 'note', text: 'Gate code: ask the caretaker.', due: '', priority: 'normal', linkType: 'general' },
  )

  const day = '2026-10-15'
  const [figures, work] = [overview(records, day), canonical(records)]
  const data = projectRecords(records, {}, {})
  addSummaries(data, records, day, figures, work)
  addWorkerFigures(data, records, day, work)
  return { data, overview: figures, ids: { client, job, quote: accepted, expense, reversed, repeat, note: 'chase' } }
}
