import type { PublicState } from '../../shared/state.ts'

/** Lists that grow by the day. All others are short, or needed by the frame around every page. */
const LONG = ['documents', 'expenses', 'timesheets', 'workEntries', 'workerPayments'] as const

/** From this length on the rest of a list comes later. */
const SHORT = 200

/**
 * What the home page shows of the business, which is next to nothing after ten years: it is there while the rest is on its way.
 * Answers the state itself where it is small.
 */
export function firstScreen(state: PublicState): PublicState {
  const { data } = state
  const named = new Set<unknown>(Object.values(data.actionCentre?.groups ?? {}).flat())
  const shown = (entry: object, position: number) => position < SHORT || named.has((entry as { id?: string }).id)
  const long = LONG.filter(name => data[name].length > SHORT)
  if (long.length === 0) return state
  return { ...state, data: { ...data, ...Object.fromEntries(long.map(name => [name, (data[name] as object[]).filter(shown)])) } }
}
