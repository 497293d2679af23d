import type { Bridge } from '../../host/host.ts'
import { EVENTS, functionName, operationNames } from '../../shared/operations/index.ts'

const functions = (names: readonly string[]) => Object.fromEntries(names.map(name => [functionName(name), name]))

/** All that the page can reach of the main side: a function for each operation and for each event. */
export const pageBridge: Bridge = {
  global: 'desktop',
  calls: functions(operationNames),
  events: functions(EVENTS),
  undoable: ['update-progress'],
}
