// What is typed and not saved yet stands in the forms alone. A repaint hands it on to the new drawing.

const TRACKED = 'form[data-form], form[data-cloud114="password"]'

/** What each form held when it was drawn, or when it was last saved. */
const saved = new WeakMap<HTMLFormElement, string>()
/** The markup that it was drawn from. */
const drawnFrom = new WeakMap<HTMLFormElement, string>()

interface FormDraft {
  name: string
  /** The form itself, with all that was typed. */
  form: HTMLFormElement
  focus: HTMLElement | null
}

type State = [name: string, type: string, value: string | boolean]

const forms = (root: Element | null) => [...(root?.querySelectorAll<HTMLFormElement>(TRACKED) ?? [])]

const nameOf = ({ dataset }: HTMLFormElement) => dataset['form'] ?? `cloud114:${dataset['cloud114']}`

/** The same form of another record says so in its hidden fields: it must not get what was typed for the first. */
const identityOf = (form: HTMLFormElement) =>
  JSON.stringify([nameOf(form), Array.from(form.querySelectorAll('input[type="hidden"]'), field => field.getAttribute('value'))])

const fieldsOf = (form: HTMLFormElement) => ([...form.elements] as HTMLInputElement[]).filter(({ name }) => name)
const stateOf = ({ name, type, checked, value }: HTMLInputElement): State => [
  name,
  type,
  type === 'checkbox' || type === 'radio' ? checked : value,
]
export const contents = (form: HTMLFormElement) => JSON.stringify(fieldsOf(form).map(stateOf))

/** Remembers how the forms were drawn. */
export function register(root: Element | null): void {
  for (const form of forms(root)) {
    if (saved.has(form)) continue
    saved.set(form, contents(form))
    drawnFrom.set(form, form.innerHTML)
  }
}

/** The changed forms, and the one named `keep` even if unchanged. */
export const capture = (root: Element | null, keep?: string): FormDraft[] =>
  forms(root)
    .filter(form => saved.has(form) && (nameOf(form) === keep || saved.get(form) !== contents(form)))
    .map(form => {
      const focused = document.activeElement as HTMLElement | null
      // Not `form.contains`: a form with a field of that name answers the field.
      return { name: nameOf(form), form, focus: focused?.closest('form') === form ? focused : null }
    })

/** Hands on what was typed to the new drawings of the forms. Where nothing else has changed, the old form stays, with its place in it. */
export function restore(root: Element | null, drafts: readonly FormDraft[]): void {
  register(root)
  for (const { form, focus } of drafts) {
    const next = forms(root).find(drawn => identityOf(drawn) === identityOf(form))
    if (!next || next === form) continue
    if (next.innerHTML !== drawnFrom.get(form)) {
      typeAgain(form, next)
      continue
    }
    next.replaceWith(form)
    focus?.focus({ preventScroll: true })
  }
}

/** Only what somebody has changed: the rest may be newer by now. */
function typeAgain(form: HTMLFormElement, next: HTMLFormElement) {
  const before = JSON.parse(saved.get(form) ?? '[]') as State[]
  const namesakes = (form: HTMLFormElement, name: string) => fieldsOf(form).filter(field => field.name === name)
  for (const [i, field] of fieldsOf(form).entries()) {
    const { name, checked, value, type } = field
    if (before[i]?.[0] === name && before[i][2] === stateOf(field)[2]) continue
    const drawn = namesakes(next, name)[namesakes(form, name).indexOf(field)]
    if (drawn?.type !== type || drawn.disabled || stateOf(drawn)[2] === stateOf(field)[2]) continue
    if (type === 'checkbox' || type === 'radio') drawn.checked = checked
    else drawn.value = value
    // What follows from a choice is shown by the screen.
    for (const kind of ['input', 'change']) drawn.dispatchEvent(new Event(kind, { bubbles: true }))
  }
}

/** What the form holds is saved, or what it held when it was sent. */
export function accept(form: HTMLFormElement, held = contents(form)): void {
  saved.set(form, held)
}

/** The user lets go of what was typed. */
export function drop(root: Element | null): void {
  for (const { form } of capture(root)) {
    form.reset()
    accept(form)
  }
}
