import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { fields } from '../records/helpers.ts'
import { can } from '../records/users/users.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { fileHandlers } from './files.ts'
import { payroll } from './payroll.ts'
import { due, hasDue } from './rates.ts'
import { exportStatement } from './statement.ts'
import { workerMonth } from './worker-month.ts'

export function join(main: Main, host: Host) {
  main.every(() => main.transaction(() => applyRises(main)), 'Scheduled rate increase could not be applied.')
  return {
    ...fileHandlers(main, host),
    'worker-statement-export': id => exportStatement(main, host, id),
    'worker-month'(input) {
      main.requireOpen()
      const { id, month } = fields(input)
      return workerMonth(main.records, id, month)
    },
    'payroll-estimate'(input) {
      main.requireOpen()
      const { workerId, ...typed } = fields(input)
      const worker = main.records.workers.find(({ id }) => id === workerId)
      if (!worker) throw refusal('Choose a worker.')
      return payroll(typed, worker, main.records.tax)
    },
  } satisfies Partial<Handlers>
}

/** Applies the rises of hourly rates whose day has come, once nobody is at work who would be surprised by it. */
function applyRises(main: Main) {
  if (!main.canWrite({ newest: true }) || !main.idle() || !can(main.user, 'settings.manage') || !hasDue(main.records)) return
  const copy = main.copy()
  if (due(copy) === 0) return
  main.commit(copy)
  main.notify('state-changed')
}
