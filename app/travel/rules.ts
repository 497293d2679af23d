import type { Guard } from '../records/rules.ts'
import type { BusinessRecords } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { hash, stable } from './content.ts'

type Travelling = Pick<BusinessRecords, 'travelContext' | 'travelState'>

/** A business is worked on in one place at a time: refuses while that is another one. */
export function requireHere({ travelContext, travelState }: Travelling): void {
  if (travelContext && travelContext.status !== 'active') {
    throw refusal('This USB trip is finished or not ready. Use the office program to prepare a new trip.')
  }
  if (!travelContext && travelState?.active) {
    throw refusal('This business is on USB. Return the USB work or resume office work before editing. Other businesses remain available.')
  }
}

/** While it is worked on elsewhere, only its log goes on, and what belongs to this computer. The trip itself begins and ends here. */
export const guard: Guard = (before, after, { trip = false }) => {
  if (trip) return
  try {
    requireHere(before)
  } catch (error) {
    const place = ({ travelContext, travelState }: Travelling) => stable({ travelContext, travelState })
    if (place(before) !== place(after) || hash(before, { saved: true }) !== hash(after)) throw error
  }
}
