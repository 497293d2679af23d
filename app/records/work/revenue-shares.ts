import { portion } from '../../shared/money-math.ts'
import type { BusinessDocument, Pence } from '../../shared/records.ts'

/** Revenue that no worker carries. */
const UNASSIGNED = '__unassigned__'

/** Pence by worker, in the order in which each first received a part. Stored in documents, so the order matters. */
export type Shares = Record<string, Pence>

/** Splits pence by weights so that the parts add up to the penny. */
export function splitValue(value: Pence, weights: Readonly<Record<string, number>>): Shares {
  const carrying = Object.entries(weights).filter(([, weight]) => weight > 0)
  const whole = carrying.reduce((sum, [, weight]) => sum + weight, 0)
  let weight = 0
  let given = 0
  return Object.fromEntries(
    carrying.map(([key, own]) => {
      weight += own
      const part = portion(value, weight, whole) - given
      given += part
      return [key, part]
    }),
  )
}

/**
 * Whose work an invoice's revenue is, line by line: by the private hours recorded for the line. `legacy`: there are no hours at all,
 * so the assigned workers share equally.
 */
export function revenueShares({
  lines,
  workerIds = [],
  staffWork = [],
}: Pick<BusinessDocument, 'lines'> & Partial<Pick<BusinessDocument, 'workerIds' | 'staffWork'>>): { shares: Shares; legacy: boolean } {
  const assigned = [...new Set(workerIds)]
  const equally = assigned.length > 0 && staffWork.length === 0
  const shares: Shares = {}
  lines.forEach(({ net }, line) => {
    const weights: Record<string, number> = {}
    for (const { workerId, lineIndex, hours } of staffWork) {
      if (lineIndex !== line || !(hours > 0) || !assigned.includes(workerId)) continue
      weights[workerId] = (weights[workerId] ?? 0) + Math.round(hours * 1000)
    }
    if (equally) for (const worker of assigned) weights[worker] = 1
    if (Object.keys(weights).length === 0) weights[UNASSIGNED] = 1
    for (const [key, part] of Object.entries(splitValue(net || 0, weights))) shares[key] = (shares[key] ?? 0) + part
  })
  return { shares, legacy: equally && lines.length > 0 }
}
