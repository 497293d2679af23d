// No button and no form has a handler of its own: they carry names, and the page listens once.
import type { Field, Fields, FormValues, UxContext } from '../context.ts'
import { tidyNumber } from './numbers.ts'
import type { Shell } from './shell.ts'

export function route(shell: Shell) {
  const { page, registry } = shell

  async function act(trigger: HTMLElement) {
    const { action: name = '', id = '' } = trigger.dataset
    const found = registry.action(name, id)
    if (!found) return
    const { entry, context } = found
    if (entry.leaves) {
      const includePage = entry.leaves === 'page'
      if (!(await shell.canLeaveEditor({ includePage }))) return
      if (includePage) page.pendingInvoice115 = null
    }
    if (entry.atOnce) {
      await entry.do(context(), id, trigger)
      return
    }
    // What a dialog does has nothing to do with the forms below it.
    page.besideForms = entry.beside === true || page.modal !== null
    await shell.run(() => entry.do(context(), id, trigger))
    page.besideForms = false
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
    const found = registry.form(name)
    if (page.busy || !found) return
    page.activeSubmitForm = form
    void shell.run(() => {
      for (const field of form.querySelectorAll('input')) tidyNumber(field)
      return found.entry.send(found.context(), Object.fromEntries(new FormData(form)) as FormValues, form)
    })
  })

  /** Asks the form that the field belongs to; without one, the screens that have fields of their own. */
  for (const kind of ['input', 'change'] as const) {
    document.addEventListener(kind, ({ target }) => {
      const field = target as Field
      const handle = (fields: Fields | undefined, context: () => UxContext) => {
        const answer = typeof fields === 'function' ? fields : fields && Object.hasOwn(fields, field.name) && fields[field.name]
        if (answer) answer(context(), field)
      }
      const form = field.form && registry.form(field.form.dataset['form'] ?? '')
      if (form) handle(form.entry[kind], form.context)
      else for (const { module, context } of registry.screens) handle(module[kind], context)
    })
  }
}
