import type { PayrollEstimate, WorkerMonthReport } from '../staff-figures.ts'
import type { PublicState } from '../state.ts'
import type { Fields } from './actions.ts'
import { operation } from './row.ts'

export const staff = {
  'worker-statement-export': operation<(id: string) => boolean>({ class: 'queued', right: 'workers.view', archived: true }),
  // False: nothing was chosen.
  'worker-photo-choose': operation<(id: string) => PublicState | false>({ class: 'queued', right: 'workers.manage' }),
  'worker-photo': operation<(id: string) => string | null>({ class: 'immediate', uncounted: true, right: 'workers.view', archived: true }),
  'worker-document-add': operation<(id: string) => PublicState | false>({ class: 'queued', right: 'workers.manage' }),
  'worker-document-export': operation<(input: { workerId: string; id: string }) => boolean>({
    class: 'queued',
    right: 'workers.view',
    archived: true,
  }),
  'worker-attachment-remove': operation<(input: { workerId: string; id: string; photo: boolean }) => PublicState>({
    class: 'queued',
    right: 'workers.manage',
    deletes: true,
  }),
  'worker-month': operation<(input: { id: string; month: string }) => WorkerMonthReport>({
    class: 'immediate',
    uncounted: true,
    right: 'workers.view',
    archived: true,
  }),
  'payroll-estimate': operation<(input: Fields<'workerId' | 'date' | 'hours' | 'rate' | 'bonus'>) => PayrollEstimate>({
    class: 'immediate',
    uncounted: true,
    right: 'workers.view',
    archived: true,
  }),
} as const
