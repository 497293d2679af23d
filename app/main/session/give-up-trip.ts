import type { Main } from '../../contract.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { refusal } from '../../shared/refusal.ts'
import { translator } from '../../shared/texts/translator.ts'
import { cancel, sourceActive } from '../../travel/trip.ts'

/** Whether the work of a trip that the newest records wait for can still come home to these. */
export const knowsTrip = (db: BusinessRecords, newest: BusinessRecords): boolean =>
  !sourceActive(newest) || newest.travelState?.active?.proof === (db.travelContext ?? db.travelState?.active)?.proof

/** Whoever brings the records of a trip's drive here by hand has its work, and the drive doesn't know: what is done there later is lost. */
export function tellHome(main: Main, trip: BusinessRecords['travelContext']): void {
  if (trip?.status !== 'active') return
  const T = translator(main.language)
  const message = T('The work from the USB drive is in the office now. Do not continue work in the old USB copy.')
  void main.ask({ type: 'warning', title: 'ZRN Pane', message, buttons: [T('Close')] })
}

/**
 * A business that is away gets another key. Its drive has the old one, so nothing that is done there could come home any more: its user
 * decides. Answers whether a trip has ended.
 */
export async function giveUpTrip(main: Main, db: BusinessRecords): Promise<boolean> {
  if (!sourceActive(db)) return false
  const T = translator(main.language)
  const answer = await main.ask({
    type: 'warning',
    title: 'ZRN Pane',
    message: T('This business is on USB'),
    detail: [
      T('USB changes will not be imported. The old USB trip cannot be returned later. Both copies are kept.'),
      T(
        'If you sent invoices from the USB drive, increase “{next}” in the settings before you issue invoices here. Otherwise you will use the same numbers twice.',
        { next: T('Next number') },
      ),
    ].join('\n\n'),
    buttons: [T('Resume office work'), T('Cancel')],
    defaultId: 1,
    cancelId: 1,
  })
  if (answer !== 0) throw refusal('Nothing was opened, and nothing was changed.')
  Object.assign(db, cancel(db))
  return true
}
