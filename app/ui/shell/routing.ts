// No button and no form has a handler of its own: they carry names, and the page listens once.
import type { Field, Fields, FormValues, UxContext } from '../context.ts'
import { inOneLine } from '../../shared/builders.ts'
import { listenToKeys } from './keys.ts'
import { fieldOfList } from './lists.ts'
import { tidyNumber } from '../common/numbers.ts'
import { mayReplace } from './overtaken.ts'
import type { Shell } from './shell.ts'

/** The button that a click elsewhere in its row stands for. Whoever marks a text in the row wants to copy it. */
function opener(target: Element): HTMLElement | null {
  if (target.closest('a, button, input, select, textarea, label, summary') || getSelection()?.type === 'Range') return null
  return target.closest('tr, li')?.querySelector<HTMLElement>('[data-opens]') ?? null
}

const PRESSED = 'button, summary, label'

/**
 * Whoever leaves a changed field by pressing a button may have all of it drawn anew before they let go. The browser then gives the click
 * to nobody; it is for the button that stands in the place of the pressed one.
 */
function followPresses({ page }: Shell) {
  let pressed: Element | null = null
  let modal = page.modal
  document.addEventListener('pointerdown', ({ target }) => {
    pressed = (target as Element).closest(PRESSED)
    modal = page.modal
  })
  document.addEventListener('pointerup', ({ target }) => {
    const now = (target as Element).closest<HTMLElement>(PRESSED)
    if (pressed && !pressed.isConnected && now?.isEqualNode(pressed) && page.modal === modal) now.click()
  })
}

/** What a field says now, and what it said when it was drawn. A tick is said by its label. */
function wordsOf(field: Field): [now: string | undefined, drawn: string | undefined] {
  if (field instanceof HTMLSelectElement) {
    const drawn = [...field.options].find(({ defaultSelected }) => defaultSelected) ?? field.options[0]
    return [field.value && field.selectedOptions[0]?.text, drawn?.text]
  }
  if (field.type !== 'checkbox') return [field.value, field.defaultValue]
  const { checked, defaultChecked, labels } = field as HTMLInputElement
  const label = labels?.[0]?.querySelector('span')?.firstChild?.textContent ?? ''
  return [checked ? label : '', defaultChecked ? label : '']
}

/** What each section of a form said of itself when it was drawn. */
const saidFirst = new WeakMap<Element, string>()

/** For whoever closes a section: what it said first, as far as that still holds, and what was written and chosen in it since. */
function contentsOf(section: Element, held: Element, day: Shell['day']): string {
  const first = saidFirst.get(held) ?? inOneLine(held.textContent)
  saidFirst.set(held, first)
  return [...section.querySelectorAll<Field>('select, textarea, input:not([type="hidden"], [type="password"])')]
    .map(field => {
      const [now = '', drawn] = wordsOf(field)
      const words = inOneLine(day(now)).slice(0, 80)
      return now !== drawn || first.includes(words) ? words : ''
    })
    .filter(Boolean)
    .join(' · ')
}

export function route(shell: Shell) {
  const { page, registry } = shell

  const underWay = new Set<string>()
  /** The form that is being sent, by its name: a redraw may have put another element in its place. */
  let sending = ''

  async function act(name: string, id: string, trigger: HTMLElement) {
    const found = registry.action(name, id)
    if (!found) return
    const { entry, context } = found
    if (page.lists?.unfinished && !entry.always) {
      let isWhole = false
      await shell.run(async () => {
        isWhole = await shell.complete()
      })
      if (!isWhole) return
    }
    if (entry.leaves) {
      const includePage = entry.leaves !== 'dialog'
      if (!(await shell.canLeaveEditor({ includePage, closesBusiness: entry.leaves === 'business' }))) return
      if (includePage) page.pendingInvoice115 = null
    }
    if (entry.atOnce) {
      // It may take long, as a sign-in does, and is pressed a second time.
      const one = `${name} ${id}`
      if (underWay.has(one)) return
      underWay.add(one)
      try {
        await entry.do(context(), id, trigger)
      } finally {
        underWay.delete(one)
      }
      return
    }
    await shell.run(() => entry.do(context(), id, trigger))
  }

  listenToKeys(shell, name => {
    const focused = document.activeElement as HTMLElement
    page.actionTrigger = focused
    act(name, '', focused).catch(shell.showFailure)
  })

  followPresses(shell)
  let before = { modal: page.modal, pressed: '' }
  document.addEventListener('click', event => {
    const target = event.target as Element
    const trigger = target.closest<HTMLElement>('[data-action]') ?? opener(target)
    const { action = '', id = '' } = trigger?.dataset ?? {}
    const { entry } = registry.action(action, id) ?? {}
    const pressed = `${action} ${id}`
    const moved = page.modal !== before.modal || (pressed !== before.pressed && !entry?.steps)
    // The second half of a double click was meant for what stood there before. Nor does it send or save a second time: what can be
    // switched on and off would be as before.
    if (event.detail > 1 && (moved || target.closest('[type="submit"]') || (entry && !entry.atOnce))) {
      event.preventDefault()
      return
    }
    before = { modal: page.modal, pressed }
    if (!trigger) return
    if ((page.busy && !entry?.always) || trigger.matches(':disabled')) {
      event.preventDefault()
      if (action === 'lock') page.locksNext = true
      return
    }
    page.actionTrigger = trigger
    act(action, id, trigger).catch(shell.showFailure)
  })

  async function send(form: HTMLFormElement, { entry, context }: NonNullable<ReturnType<typeof registry.form>>) {
    const { modal } = page
    // A dialog that knows its unsaved work, as the invoice editor does, has it in a form that isn't compared.
    const isWork = entry.draft !== false || registry.dialog(modal?.type ?? '')?.entry.draft !== undefined
    if (!(await shell.complete()) || (isWork && !(await mayReplace(shell, form)))) return false
    page.activeSubmitForm = form
    for (const field of form.querySelectorAll('input')) tidyNumber(field)
    page.sent = { contents: shell.formDrafts.contents(form), typedOn: false }
    const answer = await entry.send(context(), Object.fromEntries(new FormData(form)) as FormValues, form)
    // Its dialog has closed without a word, which only those who see it can tell.
    const isSilent = modal && page.modal !== modal && page.state && !document.querySelector('#toastroot')?.hasChildNodes()
    if (isSilent && answer !== false && entry.draft !== false) shell.say(shell.T('Record saved'))
    return answer
  }

  document.addEventListener('submit', event => {
    const form = event.target as HTMLFormElement
    const name = form.dataset['form']
    if (!name) return
    event.preventDefault()
    const found = registry.form(name)
    if (!found) return
    if (page.busy) {
      // The form looks ready to be sent, and what is typed must not be lost: it is sent as soon as the other work is done.
      if (name !== sending) page.nextForm = form
      return
    }
    sending = name
    void shell.run(async () => {
      try {
        return await send(form, found)
      } finally {
        sending = ''
      }
    })
  })

  /** Asks the form that the field belongs to; without one, the screens that have fields of their own. */
  for (const kind of ['input', 'change'] as const) {
    document.addEventListener(kind, ({ target, isTrusted }) => {
      const field = target as Field
      if (isTrusted && page.sent && field.form === page.activeSubmitForm) page.sent.typedOn = true
      // A field that goes with its dialog tells once more that it was changed.
      if (!page.modal && field.closest('#modalroot')) return
      if (fieldOfList(shell, kind, field)) return
      // The invoice editor has words of its own beside the titles of its sections.
      const section = field.closest('.modal form .fold:not([data-ui-section])')
      const held = section?.querySelector(':scope > summary > small')
      if (section && held) held.textContent = contentsOf(section, held, shell.day) || '—'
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
