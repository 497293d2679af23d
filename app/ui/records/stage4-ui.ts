import type { Markup } from '../../shared/markup.ts'
import type { FormValues, Modal, UxContext } from '../context.ts'
import { saveUser, showRights, userAction, userForm } from './accounts.ts'
import { saveBackground, showBackground } from './background.ts'

export { accounts } from './accounts.ts'
export { background } from './background.ts'

export const modal = (ux: UxContext, modal: Modal): Markup | null => (modal.type === 'x4-user' ? userForm(ux, modal) : null)

export const action = (name: string, id: string | undefined, ux: UxContext): boolean | Promise<boolean> =>
  name.startsWith('x4-') && userAction(name, id, ux)

export async function submit(name: string, values: FormValues, ux: UxContext): Promise<boolean> {
  if (name === 'x4-background') await saveBackground(values, ux)
  else if (name === 'x4-user') await saveUser(values, ux)
  else return false
  return true
}

export function change({ target }: Event): boolean {
  if (showBackground(target as HTMLInputElement)) return true
  const field = target as HTMLSelectElement
  if (field.name !== 'role' || field.form?.dataset['form'] !== 'x4-user') return false
  showRights(field)
  return true
}
