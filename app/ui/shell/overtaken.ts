// While a form stands open, its record may come in changed by somebody else, from another computer of a company or while the program was
// locked. Sending the form would undo that without a word: so the form says it, and asks before it is sent.
import { notice } from '../../shared/builders.ts'
import { MARKS } from '../../shared/email.ts'
import { element } from '../common/paint.ts'
import type { Shell } from './shell.ts'

/** What becomes of a letter is nobody's change, and no form replaces it. */
const withoutLetters = (name: string, value: unknown) => (MARKS.some(mark => mark === name) ? undefined : value)

/** The records that the open dialogs are about, as they are stored. The topmost dialog comes last. */
export function openRecords({ page: { modal, below, editor, state } }: Shell): (string | undefined)[] {
  const lists = Object.values(state?.data ?? {}).filter(list => Array.isArray(list)) as { id?: unknown }[][]
  return [...below.map(({ modal }) => modal), modal].map(dialog => {
    const id = dialog?.type === 'editor' ? editor?.id : dialog?.id
    return id ? JSON.stringify(lists.flatMap(list => list.find(record => record?.id === id) ?? []).at(0), withoutLetters) : undefined
  })
}

/** Newer records have come. `before`: how the open ones stood. */
export function noteOvertaken(shell: Shell, before: readonly (string | undefined)[]): void {
  const { page, T } = shell
  const now = openRecords(shell)
  const dialogs = [...page.below, { modal: page.modal, layer: document.querySelector('#modalroot') }]
  for (const [i, { modal, layer }] of dialogs.entries()) {
    const form = layer?.querySelector('form')
    if (!modal || !form || before[i] === undefined || now[i] === before[i]) continue
    if (!modal['isOvertaken']) {
      const text = T('Someone has since changed this.')
      form.prepend(element(notice(text, { warm: true, role: 'alert' })))
    }
    modal['isOvertaken'] = true
  }
}

/** Whether the form may replace what somebody else has written. */
export async function mayReplace({ page, T, confirm }: Shell, form: HTMLFormElement): Promise<boolean> {
  const { modal } = page
  if (!modal?.['isOvertaken'] || !form.closest('#modalroot')) return true
  const question = T('Someone has since changed this. If you save, your version replaces theirs.')
  if (!(await confirm(question, { yes: T('Save'), danger: true }))) return false
  modal['isOvertaken'] = false
  return true
}
