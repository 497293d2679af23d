import { actions, B, submit } from '../shared/builders.ts'
import type { Problem } from '../shared/dialog.ts'
import { html, type Markup } from '../shared/markup.ts'
import { find, paint } from './paint.ts'
import { T } from './texts.ts'

// Questions over the file chooser. Escape or Cancel leads back to it.

function open(drawing: Markup, kind = 'dialog') {
  const dialog = document.createElement('dialog')
  dialog.className = 'question'
  dialog.setAttribute('role', kind)
  dialog.setAttribute('aria-labelledby', 'question')
  paint(dialog, drawing)
  document.body.append(dialog)
  dialog.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-action]')
    if (button) dialog.close(button.dataset['action'])
  })
  const closed = new Promise<string>(resolve => {
    dialog.addEventListener('close', () => {
      const focused = document.activeElement as HTMLElement
      dialog.remove()
      // It takes the text cursor along: Ctrl+A would select nothing.
      focused.blur()
      focused.focus()
      resolve(dialog.returnValue)
    })
  })
  dialog.showModal()
  return { dialog, closed }
}

const cancel = () => B('cancel', T('Cancel'))

export async function askToReplace(name: string, path: string): Promise<boolean> {
  const folder = path.split(/[/\\]/).findLast(Boolean) ?? path
  const { dialog, closed } = open(
    html`<h2 id="question">${T('Replace “{name}”?', { name })}</h2>
      <p>${T('There is already a file with this name in “{folder}”. If you replace it, you lose the old file.', { folder })}</p>
      ${actions(B('replace', T('Replace'), { class: 'danger primary' }), cancel())}`,
    'alertdialog',
  )
  find('[data-action=cancel]', dialog).focus()
  return (await closed) === 'replace'
}

/** Says at the field what is wrong with its value. */
export function complain(input: HTMLInputElement, problem?: Partial<Problem>): void {
  const place = find('.error', input.closest('.field') as Element)
  place.textContent = problem?.problem ? T(problem.problem, { name: problem.name ?? '' }) : ''
  if (!problem?.problem) {
    input.removeAttribute('aria-invalid')
    return
  }
  input.setAttribute('aria-invalid', 'true')
  input.select()
}

/** Answers the folder that was made. */
export async function askForNewFolder(make: (name: string) => Promise<{ folder: string } | Problem>): Promise<string | undefined> {
  const { dialog, closed } = open(
    html`<form><h2 id="question">${T('New folder')}</h2>${nameField(T('Name of the new folder'), 'new-folder', '')}${actions(submit(T('Create folder')), cancel())}</form>`,
  )
  const input = find('input', dialog) as HTMLInputElement
  let made: string | undefined
  input.addEventListener('input', () => complain(input))
  const create = async () => {
    const answer = await make(input.value)
    if ('problem' in answer) {
      complain(input, answer)
      return
    }
    made = answer.folder
    dialog.close()
  }
  find('form', dialog).addEventListener('submit', event => {
    event.preventDefault()
    if (input.value.trim()) void create()
  })
  input.focus()
  await closed
  return made
}

/** A field for a name, with room for what is wrong with it. */
export const nameField = (label: string, name: string, value: string): Markup =>
  html`<div class="field"><label for="${name}">${label}</label><input id="${name}" value="${value}" autocomplete="off" spellcheck="false" maxlength="4096" aria-describedby="${name}-error"><small class="error" id="${name}-error" role="alert"></small></div>`
