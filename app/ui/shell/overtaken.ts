// A company can be open on several computers. While a form stands open here, its record may come in changed by somebody else, and sending
// the form would undo that without a word: so the form says it, and asks before it is sent.
import { notice } from '../../shared/builders.ts'
import { element } from '../common/paint.ts'
import type { Shell } from './shell.ts'

/** The record that the open dialog is about, as it is stored. */
export function openRecord({ page: { modal, editor, state } }: Shell): string | undefined {
  const id = modal?.type === 'editor' ? editor?.id : modal?.id
  if (!id || !state) return undefined
  const lists = Object.values(state.data).filter(list => Array.isArray(list)) as { id?: unknown }[][]
  return JSON.stringify(lists.flatMap(list => list.find(record => record?.id === id) ?? []).at(0))
}

/** Newer records have come. `before`: how that one stood. */
export function noteOvertaken(shell: Shell, before: string | undefined): void {
  const { page, T } = shell
  const form = document.querySelector('#modalroot form')
  if (!page.modal || !form || !page.state?.workspace.storage.cloudLinked || before === undefined || openRecord(shell) === before) return
  if (!page.modal['isOvertaken']) {
    const text = T('Somebody has changed this on another computer meanwhile.')
    form.prepend(element(notice(text, { warm: true, role: 'alert' })))
  }
  page.modal['isOvertaken'] = true
}

/** Whether the form may replace what somebody else has written. */
export async function mayReplace({ page, T, confirm }: Shell, form: HTMLFormElement): Promise<boolean> {
  const { modal } = page
  if (!modal?.['isOvertaken'] || !form.closest('#modalroot')) return true
  const question = T('Somebody has changed this on another computer meanwhile. Your version would replace theirs. Save it all the same?')
  if (!(await confirm(question, { yes: T('Save'), danger: true }))) return false
  modal['isOvertaken'] = false
  return true
}
