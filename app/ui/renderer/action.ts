import type { FormValues } from '../context.ts'
import type { Shell } from './shell.ts'

/** What a button with `data-action` starts. */
export interface Action {
  do(id: string, trigger: HTMLElement): unknown
  /** It drops unsaved work, so the user is asked first: about the open dialog, or about the forms of the page too. */
  leaves?: 'dialog' | 'page'
  /** It has nothing to do with the forms of the page: what is being typed there stays. */
  beside?: true
  /** It only draws something and needs no sign of running work. */
  atOnce?: true
}
export type Actions = Readonly<Record<string, Action>>

/** Opens a dialog, about the record that the button names, if it names one. */
export const opens = (shell: Shell, type: string): Action => ({ atOnce: true, do: id => shell.open({ type, ...(id && { id }) }) })

/** What the sending of a form with `data-form` does. */
export type Forms = Readonly<Record<string, (values: FormValues, form: HTMLFormElement) => unknown>>

export type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

/** What a new choice in a field does at once, by the field's name. */
export type Changes = Readonly<Record<string, (field: Field) => unknown>>
