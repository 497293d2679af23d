import type { BusinessDate, BusinessRecords } from '../shared/records.ts'
import type { ProjectedRecords } from '../shared/state.ts'
import type { WorkView } from '../records/work/work.ts'
import { byWorker, contributions } from './contribution.ts'
import { estimate } from './holiday.ts'

/** Adds to the workers' profiles what their work and holiday come to today. */
export function addWorkerFigures(data: ProjectedRecords, records: BusinessRecords, day: BusinessDate, view: WorkView): void {
  const work = contributions(records, '0000-01-01', day, view)
  const own = byWorker(view)
  const workers = new Map(records.workers.map(worker => [worker.id, worker]))
  data.workers = data.workers.map(worker => ({
    ...worker,
    holidaySummary: estimate(records, workers.get(worker.id)!, day, own(worker.id)),
    workSummary: work.get(worker.id)!,
  }))
}
