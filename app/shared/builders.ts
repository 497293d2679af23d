// The pieces that every screen is made of. Texts come in translated and are escaped here. How they look is the style sheet's.
import type { Icon } from './icons.ts'
import { type AttributeValue, attributes, type Content, html, type Markup, nothing } from './markup.ts'

/** `data-...` and `aria-...` attributes, by name. */
export interface Marks {
  [name: `data-${string}`]: AttributeValue
  [name: `aria-${string}`]: AttributeValue
}

/** Pence as an amount: £1,234.56. By hand, since the browser's own way holds up the first screen while it gets ready. */
export const M = (pence: number | null | undefined) => `£${((pence || 0) / 100).toFixed(2).replace(/\B(?=(\d{3})+\.)/g, ',')}`

export const icon = (name: Icon) => html`<svg class="icon" aria-hidden="true"><use href="#icon-${name}"/></svg>`

// ---- Buttons

export interface ButtonOptions extends Marks {
  /** `primary` (one a screen), `small` (in rows and headers), `danger`, `plain`; several with a blank between. */
  class?: string | undefined
  /** Tells the action which record it is for. */
  id?: string | undefined
  icon?: Icon | undefined
  disabled?: boolean | undefined
  title?: string | undefined
}

const button = (type: 'button' | 'submit', content: Content, marks: Record<string, AttributeValue>, options: ButtonOptions) => {
  const { class: kinds, id, icon: sign, ...rest } = options
  return html`<button type="${type}"${attributes({ class: ['btn', kinds], ...marks, 'data-id': id, ...rest })}>${sign && icon(sign)}${content}</button>`
}

/** A button that starts the page action of that name. */
export const B = (action: string, content: Content, options: ButtonOptions = {}) =>
  button('button', content, { 'data-action': action }, options)

/** The button that sends its form. */
export const submit = (content: Content, options: ButtonOptions = {}) => button('submit', content, {}, { class: 'primary', ...options })

/** The buttons of a form or dialog, main one first. They stay in view at the bottom of a dialog. */
export const actions = (...buttons: Content[]) => html`<div class="actions">${buttons}</div>`

// ---- Fields

interface FieldOptions extends Marks {
  hint?: Content
  /** What is wrong with the value, in words. */
  error?: string | undefined
  required?: boolean | undefined
  disabled?: boolean | undefined
  /** Takes a line of its own. */
  long?: boolean | undefined
  /** Takes twice the width of a short one. */
  wide?: boolean | undefined
}

/** Without a last day, years have six digits. */
export const DATE = { type: 'date', min: '1900-01-01', max: '9999-12-31' } as const

export interface InputOptions extends FieldOptions {
  value?: string | number | null | undefined
  type?:
    | 'text'
    | 'number'
    | 'date'
    | 'datetime-local'
    | 'time'
    | 'month'
    | 'email'
    | 'tel'
    | 'url'
    | 'search'
    | 'password'
    | 'color'
    | undefined
  readonly?: boolean | undefined
  placeholder?: string | undefined
  autocomplete?: string | undefined
  /** Of numbers; without them nothing below 0, in hundredths. */
  min?: string | number | undefined
  max?: string | number | undefined
  step?: string | number | undefined
  /** Id of a `datalist`. */
  list?: string | undefined
  maxlength?: number | undefined
}

function labelled(label: Content, name: string, control: (marks: Record<string, AttributeValue>) => Markup, options: FieldOptions) {
  const { hint, error, long, wide } = options
  const notes = [Boolean(error) && `${name}-error`, Boolean(hint) && `${name}-hint`]
  const marks = { id: name, name, 'aria-invalid': error ? 'true' : undefined, 'aria-describedby': notes }
  return html`<div${attributes({ class: ['field', long && 'long', wide && 'wide'] })}><label for="${name}">${label}</label>${control(marks)}${
    error && html`<small class="error" id="${name}-error">${error}</small>`
  }${hint && html`<small class="hint" id="${name}-hint">${hint}</small>`}</div>`
}

/** A labelled input. */
export function field(label: Content, name: string, options: InputOptions = {}): Markup {
  const { hint: _hint, error: _error, long: _long, wide: _wide, type = 'text', value, ...rest } = options
  // A browser's own number field drops what it doesn't expect, and makes 15 of 1,5. The page reads and checks numbers itself.
  const number = { type: 'text', inputmode: 'decimal', autocomplete: 'off', min: 0, step: 0.01 }
  const kind = type === 'number' ? number : type === 'date' ? DATE : { type }
  const maxlength = type === 'password' ? 256 : 1000
  return labelled(label, name, marks => html`<input${attributes({ ...kind, ...marks, value: value ?? '', maxlength, ...rest })}>`, options)
}

export interface AreaOptions extends FieldOptions {
  value?: string | null | undefined
  maxlength?: number | undefined
  rows?: number | undefined
  readonly?: boolean | undefined
  placeholder?: string | undefined
}

/** A labelled text box of several lines. */
export function area(label: Content, name: string, options: AreaOptions = {}): Markup {
  const { hint: _hint, error: _error, long: _long, wide: _wide, value, maxlength = 3000, ...rest } = options
  // The line break is eaten by the parser; without it, a text's own first one would be.
  return labelled(label, name, marks => html`<textarea${attributes({ ...marks, maxlength, ...rest })}>\n${value}</textarea>`, {
    long: true,
    ...options,
  })
}

export type Choice = readonly [value: string | number, label: Content]

export const choices = (all: readonly Choice[], chosen?: string | number | null) =>
  all.map(([value, label]) => html`<option${attributes({ value, selected: String(value) === String(chosen ?? '') })}>${label}</option>`)

/** A labelled list of choices. */
export function select(
  label: Content,
  name: string,
  all: readonly Choice[],
  chosen?: string | number | null,
  options: FieldOptions = {},
): Markup {
  const { hint: _hint, error: _error, long: _long, wide: _wide, ...rest } = options
  return labelled(label, name, marks => html`<select${attributes({ ...marks, ...rest })}>${choices(all, chosen)}</select>`, options)
}

export interface CheckOptions extends Marks {
  checked?: boolean | undefined
  disabled?: boolean | undefined
  required?: boolean | undefined
  value?: string | undefined
  hint?: Content
}

/** A tick box with its label beside it. */
export function check(label: Content, name: string, options: CheckOptions = {}): Markup {
  const { hint, ...rest } = options
  return html`<label class="check"><input type="checkbox"${attributes({ name, ...rest })}><span>${label}${hint && html`<small>${hint}</small>`}</span></label>`
}

/** Fields side by side, as many as fit. */
export const grid = (...fields: Content[]) => html`<div class="grid">${fields}</div>`

// ---- Blocks

/** The heading of a page. Screens use `head` of their context, which adds the page's help. */
export const pageHead = (title: Content, text: Content, buttons?: Content) =>
  html`<header class="pagehead"><div><h1>${title}</h1>${text && html`<p>${text}</p>`}</div>${buttons && html`<div class="row">${buttons}</div>`}</header>`

export interface CardOptions extends Marks {
  title?: Content
  /** Buttons beside the title. */
  buttons?: Content
  id?: string | undefined
}

export function card(content: Content, options: CardOptions = {}): Markup {
  const { title, buttons, ...rest } = options
  const top =
    title || buttons ? html`<div class="cardhead"><h2>${title}</h2>${buttons && html`<div class="row">${buttons}</div>`}</div>` : nothing
  return html`<section class="card"${attributes({ ...rest })}>${top}${content}</section>`
}

/** A topic on a long page of settings: what it is about, and beside that its fields. */
export const topic = (title: Content, text: Content, ...content: Content[]) =>
  html`<div class="topic"><div><h2>${title}</h2>${text && html`<p>${text}</p>`}</div><div>${content}</div></div>`

/** Figures that belong together, each under its label. */
export const statCards = (all: readonly (readonly [label: Content, value: Content])[]) =>
  html`<div class="stats">${all.map(([label, value]) => html`<div class="card stat"><small>${label}</small><b>${value}</b></div>`)}</div>`

/** Labels with their values, as on the card of one record. */
export const facts = (all: readonly (readonly [label: Content, value: Content])[]) =>
  html`<dl class="facts">${all.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`)}</dl>`

export interface Item extends Marks {
  main: Content
  details?: Content
  /** Pills and buttons at the end of the line. */
  end?: Content
}

/** Things below each other that need no columns. */
export const items = (all: readonly Item[]) =>
  html`<ul class="items">${all.map(
    ({ main, details, end, ...marks }) =>
      html`<li${attributes({ ...marks })}><div><strong>${main}</strong>${details && html`<small>${details}</small>`}</div>${end && html`<div class="row">${end}</div>`}</li>`,
  )}</ul>`

/** Parts of one page, one of them open. Each button carries its part as `data-tab`. */
export const tabs = (action: string, all: readonly Choice[], open: string | number) =>
  html`<div class="tabs">${all.map(([value, label]) => html`<button type="button"${attributes({ 'data-action': action, 'data-tab': value, 'aria-pressed': String(value === open) })}>${label}</button>`)}</div>`

/** Green is done, blue waits, amber wants a look, red wants action now. */
export type Tone = 'neutral' | 'green' | 'blue' | 'amber' | 'red'

export const pill = (text: Content, tone: Tone = 'neutral', options: Marks & { title?: string | undefined } = {}) =>
  html`<span${attributes({ class: ['pill', tone], ...options })}>${text}</span>`

export interface NoticeOptions extends Marks {
  /** It wants something done. */
  warm?: boolean | undefined
  buttons?: Content
  /** `alert` is read out at once. */
  role?: 'status' | 'alert' | undefined
}

export function notice(text: Content, options: NoticeOptions = {}): Markup {
  const { warm, buttons, ...rest } = options
  return html`<div${attributes({ class: ['notice', warm && 'warm'], ...rest })}><span>${text}</span>${buttons}</div>`
}

/** What stands in place of a list without rows: what will be here, one sentence, the button that starts it. */
export const empty = (title: Content, text: Content, start?: Content) =>
  html`<div class="card empty"><h2>${title}</h2>${text && html`<p>${text}</p>`}${start}</div>`

export interface FoldOptions extends Marks {
  open?: boolean | undefined
  /** What the section holds, shown while it is closed. */
  value?: Content
}

/** A section that opens on a click. Several in a `folds` form one block. */
export function fold(title: Content, content: Content, options: FoldOptions = {}): Markup {
  const { value, ...rest } = options
  return html`<details${attributes({ class: 'fold', ...rest })}><summary>${title}${value && html`<small>${value}</small>`}</summary><div>${content}</div></details>`
}

/** What is needed rarely, behind a button. It opens above the button, or below it, and moves nothing. */
export const menu = (label: Content, content: Content, { below = false } = {}) =>
  html`<details${attributes({ class: ['menu', below && 'below'] })}><summary class="btn">${label}${icon(below ? 'down' : 'up')}</summary><div>${content}</div></details>`

export const folds = (...all: Content[]) => html`<div class="folds">${all}</div>`

// ---- Tables

export interface Column {
  label: Content
  /** Money and numbers stand right, dates never break. */
  kind?: 'number' | 'date' | 'check' | 'buttons' | undefined
}

export type Row = readonly Content[] | ({ cells: readonly Content[] } & Marks)

const CELL = { number: 'num', date: 'date', check: 'tick', buttons: 'do' } as const

/** A table on a card. It scrolls sideways when it has to; the page never does. */
export function table(label: string, columns: readonly Column[], rows: readonly Row[]): Markup {
  const kinds = columns.map(({ kind }) => attributes({ class: kind && CELL[kind] }))
  const top = columns.map(({ label: text }, i) => (text ? html`<th scope="col"${kinds[i]}>${text}</th>` : html`<td${kinds[i]}></td>`))
  const body = rows.map(row => {
    const { cells, ...marks } = 'cells' in row ? row : { cells: row }
    return html`<tr${attributes({ ...marks })}>${cells.map((cell, i) => html`<td${kinds[i]}>${cell}</td>`)}</tr>`
  })
  return html`<div class="card table"><table aria-label="${label}"><thead><tr>${top}</tr></thead><tbody>${body}</tbody></table></div>`
}

/** The main thing of a table cell over its details. */
export const twoLines = (main: Content, details: Content) => html`<strong>${main}</strong>${details && html`<small>${details}</small>`}`

/** Turns the pages of a long list. */
export const pager = (status: Content, previous: Content, next: Content) =>
  html`<div class="row pager"><span role="status">${status}</span>${previous}${next}</div>`
