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

/** Pence as fields and files hold pounds: 1234.50. */
export const pounds = (pence: number) => (pence / 100).toFixed(2)

/** Several lines, such as those of an address, in one. */
export const inOneLine = (text: string) => text.replaceAll(/\s*\n\s*/g, ', ')

/** Hours as they are read: 1 186.5. With a comma, as in amounts, they would be 1.2 hours to half of the languages. */
export const hours = (value: number) => String(value).replace(/^\d+/, whole => whole.replace(/\B(?=(\d{3})+$)/g, '\u00a0'))

/** A sign beside its word; with a `label`, in place of it. */
export const icon = (name: Icon, label?: string) =>
  html`<svg class="icon"${attributes(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': 'true' })}>${label && html`<title>${label}</title>`}<use href="#icon-${name}"/></svg>`

// ---- Buttons

export interface ButtonOptions extends Marks {
  /** `primary` (one a screen), `small` (in rows and headers), `danger`, `plain`; several with a blank between. */
  class?: string | undefined
  /** Tells the action which record it is for. */
  id?: string | undefined
  icon?: Icon | undefined
  disabled?: boolean | undefined
  title?: string | undefined
  /** A click anywhere in its row presses it. */
  opens?: true
  /** The id of the form that it sends from outside. */
  form?: string | undefined
}

const button = (type: 'button' | 'submit', content: Content, marks: Record<string, AttributeValue>, options: ButtonOptions) => {
  const { class: kinds, id, icon: sign, opens, ...rest } = options
  return html`<button type="${type}"${attributes({ class: ['btn', kinds], ...marks, 'data-id': id, 'data-opens': opens, ...rest })}>${sign && icon(sign)}${content}</button>`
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
  /** Where the page has another field of that name. */
  id?: string | undefined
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
  role?: 'combobox' | undefined
  maxlength?: number | undefined
}

function labelled(label: Content, name: string, control: (marks: Record<string, AttributeValue>) => Markup, options: FieldOptions) {
  const { id = name, hint, error, long, wide } = options
  const notes = [Boolean(error) && `${id}-error`, Boolean(hint) && `${id}-hint`]
  const marks = { id, name, 'aria-invalid': error ? 'true' : undefined, 'aria-describedby': notes }
  return html`<div${attributes({ class: ['field', long && 'long', wide && 'wide'] })}><label for="${id}">${label}</label>${control(marks)}${
    error && html`<small class="error" id="${id}-error">${error}</small>`
  }${hint && html`<small class="hint" id="${id}-hint">${hint}</small>`}</div>`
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

interface AreaOptions extends FieldOptions {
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

interface CheckOptions extends Marks {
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
export const pageHead = (title: Content, text: Content, buttons?: Content, help?: Content) =>
  html`<header class="pagehead"><div><h1>${title}</h1>${help}${text && html`<p>${text}</p>`}</div>${buttons && html`<div class="row">${buttons}</div>`}</header>`

interface CardOptions extends Marks {
  title?: Content
  /** A word above the title that says what the card belongs to. */
  eyebrow?: Content
  /** Buttons beside the title. */
  buttons?: Content
  id?: string | undefined
}

export function card(content: Content, options: CardOptions = {}): Markup {
  const { title, eyebrow, buttons, ...rest } = options
  const name = eyebrow ? html`<div><small class="eyebrow">${eyebrow}</small><h2>${title}</h2></div>` : html`<h2>${title}</h2>`
  const top = title || buttons ? html`<div class="cardhead">${name}${buttons && html`<div class="row">${buttons}</div>`}</div>` : nothing
  return html`<section class="card"${attributes({ ...rest })}>${top}${content}</section>`
}

/** A topic on a long page of settings: what it is about, and beside that its fields. */
export const topic = (title: Content, text: Content, ...content: Content[]) =>
  html`<div class="topic"><div><h2>${title}</h2>${text && html`<p>${text}</p>`}</div><div>${content}</div></div>`

/** What a dialog is about: its name, what is known of it, how it stands. A picture has the class `portrait`. */
export const recordHead = (name: Content, details: Content, { end, picture }: { end?: Content; picture?: Content } = {}) =>
  html`<div class="cardhead">${picture}<div><h2>${name}</h2>${details && html`<small>${details}</small>`}</div>${end && html`<div class="row">${end}</div>`}</div>`

/** Labels with their values, as on the card of one record. */
export const facts = (all: readonly Labelled[]) =>
  html`<dl class="facts">${all.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`)}</dl>`

export interface Item extends Marks {
  /** A tick box. */
  start?: Content
  main: Content
  details?: Content
  /** Pills and buttons at the end of the line. */
  end?: Content
}

/** Things below each other that need no columns. */
export const items = (all: readonly Item[]) =>
  html`<ul class="items">${all.map(
    ({ start, main, details, end, ...marks }) =>
      html`<li${attributes({ ...marks })}>${start}<div><strong>${main}</strong>${details && html`<small>${details}</small>`}</div>${end && html`<div class="row">${end}</div>`}</li>`,
  )}</ul>`

export interface Way extends Marks {
  action: string
  /** Tells the action which record it is for. */
  id?: string | undefined
  /** An icon, or a pill with a number. */
  start?: Content
  main: Content
  details?: Content
  /** What it is about in money, or its date. */
  figure?: Content
  role?: 'option' | undefined
}

/** Places to go to, a line each; the whole line leads there. */
export const ways = (all: readonly Way[]) =>
  html`<div class="ways">${all.map(
    ({ action, id, start, main, details, figure, ...rest }) =>
      html`<button type="button"${attributes({ 'data-action': action, 'data-id': id, ...rest })}>${start}<span><strong>${main}</strong>${details && html`<small>${details}</small>`}</span>${figure && html`<b class="num">${figure}</b>`}${icon('next')}</button>`,
  )}</div>`

/** The parts of one page, or filters of a list, one of them open. Each button carries its part as `data-tab` and `data-id`. */
export const tabs = (action: string, all: readonly Choice[], open: string | number) =>
  html`<div class="tabs">${all.map(([value, label]) => html`<button type="button"${attributes({ 'data-action': action, 'data-tab': value, 'data-id': value, 'aria-pressed': String(value === open) })}>${label}</button>`)}</div>`

/** Green is done, blue waits, amber wants a look, red wants action now. */
export type Tone = 'neutral' | 'green' | 'blue' | 'amber' | 'red'

export const pill = (text: Content, tone: Tone = 'neutral', options: Marks & { title?: string | undefined } = {}) =>
  html`<span${attributes({ class: ['pill', tone], ...options })}>${text}</span>`

interface NoticeOptions extends Marks {
  /** It wants something done. */
  warm?: boolean | undefined
  buttons?: Content
  /** `alert` is read out at once. */
  role?: 'status' | 'alert' | undefined
}

export function notice(text: Content, options: NoticeOptions = {}): Markup {
  const { warm, buttons, ...rest } = options
  return html`<div${attributes({ class: ['notice', warm && 'warm'], ...rest })}><span>${text}</span>${buttons && html`<div class="row">${buttons}</div>`}</div>`
}

/** What stands in place of a list without rows: what will be here, one sentence, the button that starts it. */
export const empty = (title: Content, text: Content, start?: Content) =>
  html`<div class="card empty">${icon('empty')}<h2>${title}</h2>${text && html`<p>${text}</p>`}${start}</div>`

interface FoldOptions extends Marks {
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

export const folds = (...all: Content[]): Markup => (all.some(Boolean) ? html`<div class="folds">${all}</div>` : html``)

/** A state that takes a sentence, which no pill holds; also what a colour of a chart stands for. */
export const dot = (text: Content, tone: Tone) => html`<span class="dot"><i class="${tone}"></i>${text}</span>`

/** What happened, a line each, oldest first. */
export const timeline = (all: readonly (readonly [time: Content, event: Content])[]) =>
  html`<ol class="timeline">${all.map(([time, event]) => html`<li><time>${time}</time><span>${event}</span></li>`)}</ol>`

/** Rare sections side by side in one line. The open one takes a line of its own. */
export const asides = (...all: Content[]) => html`<div class="asides">${all}</div>`

/** What comes of the fields beside it. Empty, it keeps its place. */
export const outcome = (...content: Content[]) => html`<div class="outcome" aria-live="polite">${content}</div>`

/** A stored original beside its form. `tools` turn its pages and make it larger; without a picture, `content` stands in its place. */
export const original = (label: string, content: Content, tools?: Content) =>
  html`<section class="original" aria-label="${label}"><div class="paper" id="evidence-preview-content" role="status">${content}</div>${tools && html`<div class="row">${tools}</div>`}</section>`

export interface Day {
  label: Content
  today?: boolean | undefined
  /** Buttons with the class of their tone, or `over`. */
  entries: Content
}

/** Days in their weeks, below their headings. `before` days of the first week lie outside. A single day stands alone. */
export function calendar(label: string, headings: readonly Content[], before: number, days: readonly Day[]): Markup {
  const blank = (count: number) => Array.from({ length: count }, () => html`<div></div>`)
  const drawn = days.map(
    ({ label: day, today, entries }) => html`<div${attributes({ 'aria-current': today && 'date' })}><small>${day}</small>${entries}</div>`,
  )
  const weeks = [
    headings.map(heading => html`<small>${heading}</small>`),
    blank(before),
    drawn,
    blank(6 - ((before + days.length + 6) % 7)),
  ]
  return html`<div class="card calendar" role="group" aria-label="${label}">${days.length > 1 ? weeks : drawn}</div>`
}

// ---- Figures

type Labelled = readonly [label: Content, value: Content]
type Portion = readonly [part: number, tone: Tone]

/** Figures that belong together, each under its label. In a `sum`, the last one is what comes of the others. */
export const statCards = (all: readonly Labelled[], { sum = false } = {}) =>
  html`<div${attributes({ class: ['stats', sum && 'sum'] })}>${all.map(([label, value]) => html`<div><small>${label}</small><b>${value}</b></div>`)}</div>`

/** The one to three figures that somebody came for, large, without a card. */
export const headline = (all: readonly Labelled[]) =>
  html`<div class="headline">${all.map(([label, value]) => html`<div>${label && html`<small>${label}</small>`}<b>${value}</b></div>`)}</div>`

export type Amount = readonly [label: Content, amount: Content, kind?: 'main' | 'total' | false]

/**
 * Amounts below each other. `main` is what one looks for; `total` also has a line above it: the amounts before it add up to it.
 * `many` that don't add up stand in as many columns as fit.
 */
export const sums = (all: readonly Amount[], { many = false } = {}) =>
  html`<dl${attributes({ class: ['sums', many && 'many'] })}>${all.map(([label, amount, kind]) => html`<div${attributes({ class: kind })}><dt>${label}</dt><dd>${amount}</dd></div>`)}</dl>`

/** A whole in its parts, as one line; the figures beside it say the same in words. */
export const portions = (whole: number, parts: readonly Portion[]) =>
  html`<div class="portions" aria-hidden="true">${parts.map(([part, tone]) => part > 0 && html`<i class="${tone}" style="width: ${(100 * part) / whole}%"></i>`)}</div>`

/** A whole in its parts, below each other: what, how much of it, the amount. */
export function shares(all: readonly (readonly [label: Content, amount: number, tone: Tone])[]) {
  const whole = all.reduce((sum, [, amount]) => sum + amount, 0)
  return html`<ul class="shares">${all.map(([label, amount, tone]) => html`<li>${pill(label, tone)}${portions(whole, [[amount, tone]])}<b class="num">${M(amount)}</b></li>`)}</ul>`
}

/** A whole in its parts, as a ring round `text`. */
export function ring(whole: number, parts: readonly Portion[], text: string) {
  const arc = (tone: Tone | 'rest', length: number, start: number) =>
    html`<circle class="${tone}" cx="60" cy="60" r="50" pathLength="100" stroke-dasharray="${length} 100" stroke-dashoffset="${-start}"/>`
  // A gap keeps neighbours of the same tone apart.
  const gap = parts.filter(([part]) => part > 0).length > 1 ? 1 : 0
  let start = 0
  const arcs = parts.map(([part, tone]) => {
    const length = part > 0 ? (100 * part) / whole : 0
    start += length
    return length > 0 && arc(tone, Math.max(0.5, length - gap), start - length)
  })
  return html`<svg class="ring" viewBox="0 0 120 120" aria-hidden="true">${arc('rest', 100, 0)}${arcs}<text x="60" y="60" style="font-size: ${Math.min(15, 130 / text.length)}px">${text}</text></svg>`
}

/** Values side by side as columns, each above its name. */
export function columnChart(label: string, all: readonly (readonly [name: string, value: number, text: Content])[]) {
  const top = Math.max(1, ...all.map(([, value]) => value))
  return html`<div class="chart"><div class="column-chart" role="img" aria-label="${label}">${all.map(([name, value, text]) => html`<div title="${name}">${text}<i style="height: ${Math.max(2, (100 * value) / top)}%"></i><small>${name}</small></div>`)}</div></div>`
}

// ---- Tables

export interface Column {
  label: Content
  /** Money and numbers stand right, dates never break. */
  kind?: 'number' | 'date' | 'check' | 'buttons' | undefined
  /** It says what a row is about, where that isn't the first plain text. */
  names?: true
}

/** `heads` stands over all columns before the last `cells`: the rows below it belong together. */
export type Row = readonly Content[] | ({ cells: readonly Content[]; heads?: Content } & Marks)

const CELL = { number: 'num', date: 'date', check: 'tick', buttons: 'do' } as const

/** A table on a card. It scrolls sideways when it has to; the page never does. */
export function table(label: string, columns: readonly Column[], rows: readonly Row[]): Markup {
  const kinds = columns.map(({ kind }) => attributes({ class: kind && CELL[kind] }))
  const top = columns.map(({ label: text }, i) => (text ? html`<th scope="col"${kinds[i]}>${text}</th>` : html`<td${kinds[i]}></td>`))
  // What a row is about names it for those who hear the table: its first text.
  const named = columns.findIndex(({ names }) => names) + 1 || columns.findIndex(({ label: text, kind }) => text && !kind) + 1
  const body = rows.map(row => {
    const { cells, heads, ...marks } = 'cells' in row ? row : { cells: row, heads: undefined }
    const before = heads ? columns.length - cells.length : 0
    const first = heads && html`<th colspan="${before}" scope="rowgroup">${heads}</th>`
    return html`<tr${attributes({ class: heads && 'heads', ...marks })}>${first}${cells.map((cell, i) => (!heads && i + 1 === named ? html`<th scope="row"${kinds[i]}>${cell}</th>` : html`<td${kinds[before + i]}>${cell}</td>`))}</tr>`
  })
  return html`<div class="card table"><table aria-label="${label}"><thead><tr>${top}</tr></thead><tbody>${body}</tbody></table></div>`
}

/** The main thing of a table cell over its details. */
export const twoLines = (main: Content, details: Content) => html`<strong>${main}</strong>${details && html`<small>${details}</small>`}`

/** Turns the pages of a long list. */
export const pager = (status: Content, previous: Content, next: Content) =>
  html`<div class="row pager"><span role="status">${status}</span>${previous}${next}</div>`
