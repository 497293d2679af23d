import type { Markup } from '../../shared/markup.ts'
import type { FormValues, Modal, UxContext } from '../context.ts'
import { counterSettings } from './counter-settings.ts'
import { choosePeriod } from './counters.ts'
import * as style from './document-style.ts'
import { showMode } from './modes.ts'

export { counters, strip } from './counters.ts'
export { features, simpleHome } from './modes.ts'
export { settings } from './settings-extras.ts'

const DIALOGS: Readonly<Record<string, (ux: UxContext) => Markup>> = {
  'x6-kpi-settings': counterSettings,
  [style.DIALOG]: style.documentStyle,
}

const ACTIONS: Readonly<Record<string, (ux: UxContext) => unknown>> = {
  'x6-style-preview': style.showExample,
  'x6-style-reset': ux => style.resetStyle(false, ux),
  'x6-style-undo': ux => style.resetStyle(true, ux),
}

const FORMS: Readonly<Record<string, (values: FormValues, ux: UxContext) => unknown>> = {
  async 'x6-presentation'(values, { mutate, notify, T }) {
    await mutate('presentation', values)
    notify(T('Preferences saved'))
  },
  async 'x6-kpi-settings'(values, { mutate, close }) {
    await mutate('kpi-settings', values)
    close()
  },
  [style.FORM]: style.saveStyle,
  async 'x6-company-fy'({ from = '' }, { mutate, notify, T }) {
    await mutate('company-fy', { from })
    notify(T('Preferences saved'))
  },
}

export const modal = (ux: UxContext, { type }: Modal): Markup | null =>
  Object.hasOwn(DIALOGS, type) ? (DIALOGS[type]?.(ux) ?? null) : null

export async function action(name: string, _id: string | undefined, ux: UxContext): Promise<boolean> {
  if (Object.hasOwn(DIALOGS, name)) ux.open({ type: name })
  else if (Object.hasOwn(ACTIONS, name)) await ACTIONS[name]?.(ux)
  else return false
  return true
}

export async function submit(name: string, values: FormValues, ux: UxContext): Promise<boolean> {
  if (!Object.hasOwn(FORMS, name)) return false
  await FORMS[name]?.(values, ux)
  return true
}

export function change({ target }: Event, ux: UxContext): boolean {
  const field = target as HTMLSelectElement & HTMLInputElement
  const form = field.form?.dataset['form']
  if (field.name === 'kpiPeriod') choosePeriod(field, ux)
  else if (field.name === 'mode' && form === 'x6-presentation') showMode(field, ux)
  else if (form === style.FORM) style.tryStyle(field, ux)
  else return false
  return true
}

export function mountModal(ux: UxContext, { type }: Modal): void {
  // What is wrong with it, the button tells.
  if (type === style.DIALOG) style.showExample(ux).catch(() => {})
}
