// The calculators, with their paper roll. All they hold lives in the page for one visit: nothing is saved, and nothing is asked of
// the main side.
import { B, card, choices, headline, icon, notice, outcome, select, submit, sums, ways } from '../../shared/builders.ts'
import { type Content, html, type Markup, nothing } from '../../shared/markup.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'
import type { Actions, Forms, Pages, UxContext } from '../context.ts'
import { fillIn } from '../common/numbers.ts'
import { paint } from '../common/paint.ts'
import { pageText } from '../common/translator.ts'
import { calculate, type Fault } from './core.ts'
import { type Calculator, CALCULATORS, type FormName, FORMS } from './questions.ts'

const MESSAGES: Readonly<Record<Fault | 'sqrt', Text>> = {
  range: 'Result is outside the supported range.',
  length: 'Expression is too long or nested too deeply.',
  syntax: 'Check the expression and operators.',
  thousands: 'Enter a number such as 1234.50.',
  parenthesis: 'Close the parentheses.',
  number: 'Enter valid numbers in every field.',
  zero: 'Cannot divide by zero.',
  time: 'Check the times. A shift must not exceed 24 hours.',
  overnight: 'Select next day if this is an overnight shift.',
  break: 'The unpaid break cannot exceed the shift.',
  quantity: 'Enter a whole number of items.',
  duration: 'Use hours:minutes, for example 7:30.',
  sqrt: 'Square root needs a non-negative number.',
}

function say(place: Element | null | undefined, error?: unknown) {
  const code = error instanceof Error ? error.message : ''
  if (place) place.textContent = error ? pageText(Object.hasOwn(MESSAGES, code) ? MESSAGES[code as Fault] : MESSAGES.syntax) : ''
}

// ---- The page

const tabsOf = ({ allowed, openViews }: UxContext): (readonly [id: string, label: Text, symbol: Content])[] => [
  // Not every computer has a font with a plus that is as wide as the other signs.
  ['standard', 'Calculator', icon('add')],
  ...FORMS.map(name => [name, CALCULATORS[name].label, CALCULATORS[name].symbol] as const),
  ...(allowed('workers.view') ? [['payroll', 'UK pay planning', '£'] as const] : []),
  ...(openViews().some(({ view }) => view === 'taxTools') ? [['business', 'Business taxes', '▦'] as const] : []),
]

function page(ux: UxContext): Markup {
  const { T } = ux
  const all = tabsOf(ux)
  const panels: Readonly<Record<string, () => Markup>> = {
    standard: () => standard(T),
    payroll: () => payroll(ux),
    business: () =>
      card(
        html`<p>${T('Use recorded income, expenses and your business settings in the existing explained tax planner.')}</p>
          <div class="row">${B('nav', T('Open tax planning'), { 'data-view': 'taxTools' })}</div>`,
        { title: T('Business taxes') },
      ),
  }
  const panel = (id: string) => panels[id]?.() ?? form(T, id as FormName)
  // It outlives every repaint as it is, with all that was typed, and goes with the page.
  return html`${ux.head(T('Calculators'), T('Simple tools for everyday numbers and business planning.'))}
    <section class="stack" id="calculators" data-keep="calculators" aria-label="${T('Quick calculators')}">
      <div class="tabs" role="tablist">${all.map(
        ([id, label, symbol], i) =>
          html`<button type="button" role="tab" id="calc-tab-${id}" data-action="calc-tab" data-id="${id}" aria-controls="calc-${id}" aria-selected="${String(i === 0)}" tabindex="${i === 0 ? 0 : -1}"><span aria-hidden="true">${symbol}</span> ${T(label)}</button>`,
      )}</div>
      <div class="beside">
        <div class="most">${all.map(
          ([id], i) =>
            html`<div role="tabpanel" id="calc-${id}" aria-labelledby="calc-tab-${id}"${i > 0 && html` hidden`}>${panel(id)}</div>`,
        )}</div>
        <div class="few">${card(html`<div data-history></div><small>${T('This visit only. Nothing is added to your records.')}</small>`, {
          title: T('History'),
          buttons: B('calc-do', T('Clear'), { class: 'small', id: 'history-clear' }),
        })}</div>
      </div>
      <small>${T('Offline · No records changed · Amounts in GBP')}</small>
    </section>`
}

const KEYS: readonly (readonly [label: string, command?: string, name?: Text])[] = [
  ['AC', 'clear'],
  ['⌫', 'back', 'Backspace'],
  ['('],
  [')'],
  ['√x', 'sqrt', 'Square root'],
  ['x²', 'square', 'Square'],
  ['%'],
  ['÷'],
  ['7'],
  ['8'],
  ['9'],
  ['×'],
  ['4'],
  ['5'],
  ['6'],
  ['−'],
  ['1'],
  ['2'],
  ['3'],
  ['+'],
  ['±', 'sign'],
  ['0'],
  ['.'],
  ['=', 'equals'],
]

function standard(T: Translate): Markup {
  const decimals = choices(
    [
      ['auto', T('Auto')],
      ['2', '2'],
      ['4', '4'],
      ['8', '8'],
    ],
    'auto',
  )
  const kind = (key: string) => (key === '=' ? 'primary' : /[\d.]/.test(key) ? undefined : 'plain')
  return card(
    html`<input class="num" name="expression" aria-label="${T('Expression')}" maxlength="256" placeholder="0" autocomplete="off" spellcheck="false">
      <div class="row"><small data-memory>${T('Memory empty')}</small><div class="push" data-answer role="status">${headline([[nothing, '0']])}</div></div>
      <small class="error" role="alert"></small>
      <div class="row">${['MC', 'MR', 'M+', 'M−'].map(key => B('calc-do', key, { class: 'small', id: key }))}${B('calc-do', T('Copy'), { class: 'small', id: 'copy', icon: 'copy' })}</div>
      <div class="keypad">${KEYS.map(([key, command, name]) =>
        B('calc-do', key, { id: command ?? key, class: kind(key), 'aria-label': name && `${key} · ${T(name)}` }),
      )}</div>
      <small>${T('Keyboard: Enter = calculate · Esc = clear · % means divide by 100. Example: 200 × 10% = 20.')}</small>`,
    {
      title: T('Everyday calculator'),
      buttons: html`<label class="row"><small>${T('Decimals')}</small><select name="calcDecimals">${decimals}</select></label>`,
    },
  )
}

function form(T: Translate, name: FormName): Markup {
  const { label, fields, note }: Calculator = CALCULATORS[name]
  return card(
    html`<form data-form="calc-${name}"><div class="beside">
      <div class="few">${fields(T)}<small class="error" role="alert"></small>
        <div class="row">${submit(`${T('Calculate')} →`)}</div>${note && html`<small>${T(note)}</small>`}</div>
      ${outcome(T('Enter values and calculate to see the breakdown.'))}
    </div></form>`,
    { title: T(label) },
  )
}

function payroll({ T, D }: UxContext): Markup {
  const workers = D().workers.filter(({ active }) => active)
  return card(
    html`<p>${T('Choose an employee. The existing planner uses their tax code, NI category and pay period. This is an estimate, not a payslip.')}</p>
      ${
        workers.length === 0
          ? notice(T('Add an employee profile first.'))
          : [
              select(
                T('Worker'),
                'quickWorker',
                workers.map(({ id, name }) => [id, name]),
              ),
              html`<div class="row">${B('x-quick-payroll', T('Open pay planner'))}</div>`,
            ]
      }`,
    { title: T('UK pay planning') },
  )
}

// ---- A visit

interface Result {
  title: string
  details: string
  value: number
}

interface Visit {
  memory: number
  history: Result[]
  /** The number in the answer line; none while something is typed. */
  last: number | null
  /** The expression is a result: a digit begins a new one, a sign goes on with it. */
  solved: boolean
}

const MOST_RESULTS = 20
const LONGEST = 256

/** They live as long as the elements of the visit. */
const visits = new WeakMap<Element, Visit>()

function visitOf(space: Element): Visit {
  const visit = visits.get(space) ?? { memory: 0, history: [], last: null, solved: false }
  visits.set(space, visit)
  return visit
}

const workspace = () => document.querySelector<HTMLElement>('#calculators')
const expressionOf = (space: Element) => space.querySelector<HTMLInputElement>('[name="expression"]') as HTMLInputElement

function written(space: Element, value: number): string {
  const decimals = space.querySelector<HTMLSelectElement>('[name="calcDecimals"]')?.value
  return decimals && decimals !== 'auto' ? value.toFixed(Number(decimals)) : String(Number(value.toPrecision(12)))
}

function show(space: Element) {
  const { memory, history, last } = visitOf(space)
  const typed = expressionOf(space).value
  paint(space.querySelector('[data-answer]'), headline([[nothing, last === null ? (typed ? '…' : '0') : written(space, last)]]))
  const line = space.querySelector('[data-memory]')
  if (line) line.textContent = memory === 0 ? pageText('Memory empty') : `${pageText('Memory')}: ${written(space, memory)}`
  paint(
    space.querySelector('[data-history]'),
    history.length === 0
      ? html`<p class="muted">${pageText('Your calculations will appear here. Click a result to use it again.')}</p>`
      : ways(history.map(({ title, details }, i) => ({ action: 'calc-use', id: String(i), main: title, figure: details }))),
  )
}

function remember(space: Element, result: Result) {
  const visit = visitOf(space)
  visit.history = [result, ...visit.history].slice(0, MOST_RESULTS)
}

/** Puts a number where it can be reckoned on with. */
function take(space: Element, value: number) {
  expressionOf(space).value = String(value)
  Object.assign(visitOf(space), { last: value, solved: true })
}

function solve(space: Element, command: 'equals' | 'sqrt' | 'square' | 'sign') {
  const typed = expressionOf(space).value.trim() || '0'
  const value = calculate(typed)
  if (command === 'sqrt' && value < 0) throw new Error('sqrt')
  const [title, result] =
    command === 'sqrt'
      ? [`√(${typed})`, Math.sqrt(value)]
      : command === 'square'
        ? [`(${typed})²`, calculate(`(${typed})^2`)]
        : command === 'sign'
          ? [`−(${typed})`, -value]
          : [typed, value]
  take(space, result)
  remember(space, { title, details: written(space, result), value: result })
}

function keep(space: Element, sign: 1 | -1) {
  const visit = visitOf(space)
  const sum = visit.memory + sign * calculate(expressionOf(space).value.trim() || '0')
  // As exact as all that is reckoned here: 0.1 and 0.2 are 0.3, and without that nothing is left.
  const memory = Number(sum.toPrecision(12))
  if (Math.abs(memory) > 1e15) throw new Error('number')
  visit.memory = memory
}

/** Types a key's sign where the caret is. */
function type(space: Element, key: string) {
  const visit = visitOf(space)
  const input = expressionOf(space)
  const text = { '×': '*', '÷': '/', '−': '-' }[key] ?? key
  const before = visit.solved && /[\d.(]/.test(text) ? '' : input.value
  const [start, end] = visit.solved
    ? [before.length, before.length]
    : [input.selectionStart ?? before.length, input.selectionEnd ?? before.length]
  if (before.length - (end - start) + text.length > LONGEST) throw new Error('length')
  input.value = before
  edit(space, text, start, end)
}

function edit(space: Element, text: string, start: number, end: number) {
  const input = expressionOf(space)
  input.setRangeText(text, start, end, 'end')
  Object.assign(visitOf(space), { last: null, solved: false })
  input.focus()
}

function erase(space: Element) {
  const { selectionStart, selectionEnd, value } = expressionOf(space)
  const end = selectionEnd ?? value.length
  const start = selectionStart ?? end
  edit(space, '', start === end ? Math.max(0, start - 1) : start, end)
}

async function copy(space: Element) {
  const answer = space.querySelector('[data-answer] b')
  try {
    await navigator.clipboard.writeText(answer?.textContent ?? '')
  } catch {
    // Then it is marked, and Ctrl+C does it.
    if (answer) getSelection()?.selectAllChildren(answer)
  }
}

const COMMANDS: Readonly<Record<string, (space: Element) => unknown>> = {
  clear(space) {
    expressionOf(space).value = ''
    Object.assign(visitOf(space), { last: null, solved: false })
  },
  back: erase,
  MC: space => (visitOf(space).memory = 0),
  MR: space => take(space, visitOf(space).memory),
  'M+': space => keep(space, 1),
  'M−': space => keep(space, -1),
  copy,
  'history-clear': space => (visitOf(space).history = []),
  equals: space => solve(space, 'equals'),
  sqrt: space => solve(space, 'sqrt'),
  square: space => solve(space, 'square'),
  sign: space => solve(space, 'sign'),
}

function press(command: string) {
  const space = workspace()
  if (!space) return
  const error = space.querySelector('#calc-standard .error')
  say(error)
  try {
    if (Object.hasOwn(COMMANDS, command)) void COMMANDS[command]?.(space)
    else type(space, command)
  } catch (failure) {
    say(error, failure)
    return
  }
  show(space)
}

function openTab(id: string, focus = false) {
  for (const tab of workspace()?.querySelectorAll<HTMLElement>('[role="tab"]') ?? []) {
    const isOpen = tab.dataset['id'] === id
    tab.setAttribute('aria-selected', String(isOpen))
    tab.tabIndex = isOpen ? 0 : -1
    const panel = document.querySelector<HTMLElement>(`#calc-${tab.dataset['id']}`)
    if (panel) panel.hidden = !isOpen
    if (isOpen && focus) tab.focus()
  }
}

// ---- Keys

const STEPS: Readonly<Record<string, (at: number, last: number) => number>> = {
  ArrowRight: (at, last) => (at === last ? 0 : at + 1),
  ArrowLeft: (at, last) => (at === 0 ? last : at - 1),
  Home: () => 0,
  End: (_, last) => last,
}

function keyPressed(event: KeyboardEvent) {
  const space = workspace()
  if (!space || event.defaultPrevented || document.querySelector('#modalroot .modal, .question-back, dialog[open]')) return
  const { key, target } = event
  const focused = target as HTMLElement
  const tabs = [...space.querySelectorAll<HTMLElement>('[role="tab"]')]
  const step = STEPS[key]
  if (step && tabs.includes(focused)) {
    event.preventDefault()
    openTab(tabs[step(tabs.indexOf(focused), tabs.length - 1)]?.dataset['id'] ?? '', true)
    return
  }
  if (event.ctrlKey || event.altKey || event.metaKey || space.querySelector<HTMLElement>('#calc-standard')?.hidden) return
  const command =
    key === 'Escape'
      ? 'clear'
      : key === 'Enter' && focused.matches('[name="expression"]')
        ? 'equals'
        : focused.closest('.keypad') && /^[\d.+\-*/%^()]$/.test(key) && key
  if (!command) return
  event.preventDefault()
  press(command)
}

/** What belongs to the whole page is listened to once. */
let listening = false

export function mount() {
  const space = workspace()
  if (!space || visits.has(space)) return
  visitOf(space)
  show(space)
  if (!listening) document.addEventListener('keydown', keyPressed)
  listening = true
}

// ---- What the shell asks for

export const pages = { calculators: { label: 'Calculators', draw: page } } satisfies Pages

export const actions = {
  'calc-tab': { atOnce: true, do: (_ux, id) => openTab(id) },
  'calc-do': { atOnce: true, do: (_ux, id) => press(id) },
  'calc-use': {
    atOnce: true,
    do(_ux, id) {
      const space = workspace()
      const result = space && visitOf(space).history[Number(id)]
      if (!result) return
      openTab('standard')
      take(space, result.value)
      show(space)
      expressionOf(space).focus()
    },
  },
  'x-quick-payroll': {
    atOnce: true,
    do: ({ open }) => open({ type: 'x-payroll', id: document.querySelector<HTMLSelectElement>('#quickWorker')?.value ?? '' }),
  },
} satisfies Actions

export const input = {
  expression() {
    const space = workspace()
    if (!space) return
    say(space.querySelector('#calc-standard .error'))
    Object.assign(visitOf(space), { last: null, solved: false })
    show(space)
  },
}
export const change = {
  calcDecimals() {
    const space = workspace()
    if (space) show(space)
  },
}

function outdated(form: HTMLFormElement | null) {
  say(form?.querySelector('.error[role]'))
  const place = form?.querySelector('.outcome')
  if (place?.querySelector('dl')) place.textContent = pageText('Values changed. Calculate again.')
}

const formOf = (name: FormName): Forms[string] => ({
  draft: false,
  send(_ux, values, form) {
    const error = form.querySelector('.error[role]')
    say(error)
    const typed = Object.fromEntries(Object.entries(values).map(([field, value]) => [field.slice(name.length + 1), value]))
    const place = form.querySelector('.outcome')
    try {
      const { lines, value } = CALCULATORS[name].reckon(typed)
      const shown = lines.map(([label, text], i) => [pageText(label), text, i === lines.length - 1 && 'main'] as const)
      paint(place, sums(shown))
      const space = workspace()
      if (!space) return
      remember(space, { title: pageText(CALCULATORS[name].label), details: lines.at(-1)?.[1] ?? '', value })
      show(space)
    } catch (failure) {
      place?.replaceChildren()
      say(error, failure)
    }
  },
  input: (_ux, { form }) => outdated(form),
  change(_ux, { form, name: changed, value }) {
    outdated(form)
    if (changed === 'hours-method') {
      for (const group of form?.querySelectorAll<HTMLFieldSetElement>('[data-method]') ?? []) {
        group.hidden = group.disabled = group.dataset['method'] !== value
      }
    }
    const time = form?.elements.namedItem('duration-value')
    if (changed === 'duration-direction' && time instanceof HTMLInputElement) fillIn(time, value === 'clock' ? '7:30' : '7.5')
  },
})

export const forms = {
  'calc-hours': formOf('hours'),
  'calc-vat': formOf('vat'),
  'calc-discount': formOf('discount'),
  'calc-margin': formOf('margin'),
  'calc-duration': formOf('duration'),
} satisfies Forms
