// No button and no form has a handler of its own: they carry names, and the page listens once.
import type { ActionName } from '../../shared/operations/index.ts'
import type { FormValues, ScreenModule, UxContext } from '../context.ts'
import type { Actions, Changes, Field, Forms } from './action.ts'
import { typedInEditor } from './editor/typing.ts'
import { tidyNumber } from './numbers.ts'
import type { Shell } from './shell.ts'

interface Routes {
  actions: Actions
  forms: Forms
  /** What each typed letter does, by the field's name. */
  inputs: Changes
  /** What a choice does, or a text once its field is left. */
  changes: Changes
}

export function route(shell: Shell, { actions, forms, inputs, changes }: Routes) {
  const { page } = shell

  /** Asks the screens in their order until one has done it. Without an open business there is none to ask. */
  async function byScreen(ask: (screen: ScreenModule, ux: UxContext) => unknown) {
    for (const screen of page.state ? shell.screens : []) if (await ask(screen, shell.ux())) return true
    return false
  }

  async function act(trigger: HTMLElement) {
    const { action: name = '', id } = trigger.dataset
    const own = Object.hasOwn(actions, name) ? actions[name] : undefined
    if (own?.leaves) {
      const includePage = own.leaves === 'page'
      if (!(await shell.canLeaveEditor({ includePage }))) return
      if (includePage) page.pendingInvoice115 = null
    }
    if (own?.atOnce) {
      await own.do(id ?? '', trigger)
      return
    }
    // What a dialog does has nothing to do with the forms below it.
    page.besideForms = own?.beside === true || page.modal !== null
    await shell.run(() => (own ? own.do(id ?? '', trigger) : byScreen((screen, ux) => screen.action?.(name, id, ux, page.modal))))
    page.besideForms = false
  }

  async function send(name: string, form: HTMLFormElement) {
    for (const field of form.querySelectorAll('input')) tidyNumber(field)
    const values = Object.fromEntries(new FormData(form)) as FormValues
    if (Object.hasOwn(forms, name)) await forms[name]?.(values, form)
    else if (!(await byScreen((screen, ux) => screen.submit?.(name, values, ux, page.modal))) && name.startsWith('x-')) {
      // The rest of the shell's forms are record changes of the same name.
      await shell.mutate(name.slice(2) as ActionName, values)
      shell.close()
    }
  }

  document.addEventListener('click', event => {
    const trigger = (event.target as Element).closest<HTMLElement>('[data-action]')
    if (!trigger) return
    if (page.busy || trigger.matches(':disabled')) {
      event.preventDefault()
      return
    }
    page.actionTrigger = trigger
    act(trigger).catch(shell.showFailure)
  })

  document.addEventListener('submit', event => {
    const form = event.target as HTMLFormElement
    const name = form.dataset['form']
    if (!name) return
    event.preventDefault()
    if (page.busy) return
    page.activeSubmitForm = form
    void shell.run(() => send(name, form))
  })

  document.addEventListener('input', event => {
    const field = event.target as Field
    if (Object.hasOwn(inputs, field.name)) inputs[field.name]?.(field)
    typedInEditor(shell, field)
  })

  document.addEventListener('change', event => {
    const field = event.target as Field
    if (page.state && shell.screens.some(screen => screen.change?.(event, shell.ux(), page.modal))) return
    if (Object.hasOwn(changes, field.name)) changes[field.name]?.(field)
  })
}
