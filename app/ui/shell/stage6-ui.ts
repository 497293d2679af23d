import type { Markup } from '../../shared/markup.ts'
import type { FormValues, Modal, UxContext } from '../context.ts'
import { counterSettings } from './counter-settings.ts'
import { choosePeriod } from './counters.ts'
import { showMode } from './modes.ts'

export { counters, strip } from './counters.ts'
export { features, simpleHome } from './modes.ts'

const COUNTERS = 'x6-kpi-settings'

export const modal = (ux: UxContext, { type }: Modal): Markup | null => (type === COUNTERS ? counterSettings(ux) : null)

export function action(name: string, _id: string | undefined, { open }: UxContext): boolean {
  if (name !== COUNTERS) return false
  open({ type: name })
  return true
}

export async function submit(name: string, values: FormValues, { mutate, close }: UxContext): Promise<boolean> {
  if (name === 'x6-presentation') {
    await mutate('presentation', values)
  } else if (name === COUNTERS) {
    await mutate('kpi-settings', values)
    close()
  } else {
    return false
  }
  return true
}

export function change({ target }: Event, ux: UxContext): boolean {
  const field = target as HTMLSelectElement
  if (field.name === 'kpiPeriod') choosePeriod(field, ux)
  else if (field.name === 'mode' && field.form?.dataset['form'] === 'x6-presentation') showMode(field, ux)
  else return false
  return true
}
