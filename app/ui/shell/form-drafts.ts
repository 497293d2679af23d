const TRACKED = 'form[data-form], form[data-cloud114="password"]'

/** What each form held when it was drawn, or when it was last saved. */
const saved = new WeakMap<HTMLFormElement, string>()

export interface FormDraft {
  name: string
  /** The form itself, with all that was typed. */
  form: HTMLFormElement
  focus: HTMLElement | null
}

const forms = (root: Element | null) => [...(root?.querySelectorAll<HTMLFormElement>(TRACKED) ?? [])]

const nameOf = ({ dataset }: HTMLFormElement) => dataset['form'] ?? `cloud114:${dataset['cloud114']}`

const contents = (form: HTMLFormElement) =>
  JSON.stringify(
    ([...form.elements] as HTMLInputElement[])
      .filter(({ name }) => name)
      .map(({ name, type, checked, value }) => [name, type, type === 'checkbox' || type === 'radio' ? checked : value]),
  )

/** Remembers how the forms were drawn. */
export function register(root: Element | null): void {
  for (const form of forms(root)) if (!saved.has(form)) saved.set(form, contents(form))
}

/** The changed forms, and the one named `keep` even if unchanged. */
export const capture = (root: Element | null, keep?: string): FormDraft[] =>
  forms(root)
    .filter(form => saved.has(form) && (nameOf(form) === keep || saved.get(form) !== contents(form)))
    .map(form => {
      const focused = document.activeElement as HTMLElement
      return { name: nameOf(form), form, focus: form.contains(focused) ? focused : null }
    })

/** Puts forms back into the place of those of the same name. */
export function restore(root: Element | null, drafts: readonly FormDraft[]): void {
  for (const { name, form, focus } of drafts) {
    forms(root)
      .find(drawn => nameOf(drawn) === name)
      ?.replaceWith(form)
    if (form.isConnected) focus?.focus({ preventScroll: true })
  }
}

/** What the form holds now is saved. */
export function accept(form: HTMLFormElement | null): void {
  if (form) saved.set(form, contents(form))
}
