// Who did the work on a document, for how long and at what wage. The business keeps it to itself: nothing of it is printed.
import { area, check, field, grid, pounds } from '../../../shared/builders.ts'
import { valid } from '../../../shared/business-date.ts'
import { attributes, html, type Markup } from '../../../shared/markup.ts'
import { finder } from '../../../shared/search-text.ts'
import type { VisibleRecords } from '../../../shared/state.ts'
import { rateAt } from '../../../shared/worker-planning-core.ts'
import { knownClient } from '../../common/known-client.ts'
import { paint } from '../../common/paint.ts'
import { workersShown } from '../../common/workers-shown.ts'
import type { Shell } from '../../shell/shell.ts'
import { plainNumber } from '../../common/plain-number.ts'
import type { Editor, EditorWork } from './editor.ts'
import { editorForm } from './fields.ts'

const FIELDS = ['date', 'hours', 'rateGBP'] as const

export const clientName = (shell: Shell, { clientId }: Editor) => knownClient(shell, clientId)?.name ?? shell.T('Choose a client above')

/** The block in the form; nothing in a business without workers. */
export function privateAssignment(shell: Shell, editor: Editor): Markup | false {
  const { T, D, allowed } = shell
  if (!workersShown(shell)) return false
  const offered = D().workers.filter(({ id, active }) => active || editor.workerIds.includes(id))
  return html`<fieldset${attributes({ class: 'stack', disabled: !allowed('workers.manage'), 'aria-label': T('Workers — optional, private to your business') })}>
    <p>${T('Client for this work')}: <b id="privateClient">${clientName(shell, editor)}</b></p>
    ${area(T('Internal note — optional, hidden from the client'), 'workLocation', { value: editor.workLocation, maxlength: 1000, rows: 2 })}
    <small>${T('Choose a worker to show their work date, actual hours and wage rate below. Leave everyone unselected if you do not track staff for this invoice.')}</small>
    ${
      offered.length > 0
        ? html`<input${attributes({ type: 'search', name: 'workerSearch', placeholder: T('Find a worker…'), 'aria-label': T('Find a worker') })}>
      <div class="row" id="workerBoxes">${offered.map(({ id, name }) => check(name, 'workerId', { value: id, checked: editor.workerIds.includes(id) }))}</div>`
        : html`<p>${T('Add worker profiles in Workers first. This invoice can be saved without workers.')}</p>`
    }
    <div class="stack" id="privateHours">${privateHours(shell, editor)}</div>
    <small>${T('Only issued invoices feed worker profiles. Names, notes, hours and wage rates here never appear on the client PDF. Customer quantities are not staff timesheets.')}</small>
  </fieldset>`
}

/** For each chosen worker the hours behind every line. */
function privateHours({ T, D }: Shell, editor: Editor): Markup {
  const chosen = editor.workerIds.flatMap(id => D().workers.find(worker => worker.id === id) ?? [])
  if (chosen.length === 0) {
    return html`<p class="muted">${T('No workers selected — staff tracking is optional. Select a name above to enter hours.')}</p>`
  }
  const drawn = chosen.map(worker => {
    const rows = editor.lines.flatMap(({ description }, line) => {
      const title = `${line + 1}. ${description || T('Work row')}`
      const saved = editor.staffWork.flatMap((work, i) => (work.workerId === worker.id && work.lineIndex === line ? [i] : []))
      return (saved.length > 0 ? saved : [-1]).map(from => hoursRow(T, editor, worker, line, from, title))
    })
    return html`<section class="stack tight" aria-label="${worker.name}"><h3>${worker.name}</h3>${rows}</section>`
  })
  return html`<small>${T('Enter actual hours for each work row. Zero means no time recorded for that row.')}</small>${drawn}`
}

const usualDate = ({ lines, date }: Pick<Editor, 'lines' | 'date'>, line: number) => lines[line]?.workDate || date

/** What the worker has ever got for an hour. */
const wagesOf = ({ rate, rateHistory = [] }: VisibleRecords['workers'][number]) =>
  [rate, ...rateHistory.map(row => row.rate)].map(wage => pounds(wage))

/** `from` is the place of its hours in `staffWork`, or -1 where there are none yet. */
function hoursRow(
  T: Shell['T'],
  editor: Editor,
  worker: VisibleRecords['workers'][number],
  line: number,
  from: number,
  title: string,
): Markup {
  const work = editor.staffWork[from]
  const name = (part: (typeof FIELDS)[number]) => `${part}-${worker.id}-${line}-${from}`
  const date = work?.date || usualDate(editor, line)
  const wage = work?.rateGBP ?? pounds(work?.rate ?? rateAt(worker, date))
  return html`<div${attributes({ role: 'group', 'aria-label': title, 'data-work': worker.id, 'data-work-line': line, 'data-from': from })}>
    <small>${title}</small>
    ${grid(
      field(T('Date'), name('date'), { type: 'date', value: date, required: true }),
      field(T('Hours'), name('hours'), { type: 'number', value: work?.hours ?? 0, max: 24, step: 0.001 }),
      field(T('Worker wage £/hour'), name('rateGBP'), { type: 'number', value: wage }),
    )}
  </div>`
}

/** What stands in the block. `before` is the document as it was read last. */
export function readWorkers({ D }: Shell, form: HTMLFormElement, before: Editor, next: Pick<Editor, 'lines' | 'date'>): Partial<Editor> {
  const note = form.elements.namedItem('workLocation')
  if (!(note instanceof HTMLTextAreaElement)) return {}
  const boxes = form.querySelectorAll<HTMLInputElement>('[name="workerId"]:checked')
  const rows = form.querySelectorAll<HTMLElement>('[data-work]')
  const staffWork = Array.from(rows, (row, i): EditorWork => {
    const { work: workerId = '', workLine, from } = row.dataset
    const lineIndex = Number(workLine)
    const [date, hours, rateGBP] = row.querySelectorAll('input') as unknown as [HTMLInputElement, HTMLInputElement, HTMLInputElement]
    // As long as no time stands there, the day is that of the line.
    const isUsual = date.value === usualDate(before, lineIndex) && Number(plainNumber(hours.value)) === 0
    if (isUsual) date.value = usualDate(next, lineIndex)
    const known = before.staffWork[Number(from)]
    row.dataset['from'] = String(i)
    const worker = D().workers.find(({ id }) => id === workerId)
    const isOtherDay = valid(date.value) && date.value !== (known?.date || usualDate(before, lineIndex))
    // After a rise, last month's work still costs last month's wage, unless somebody has typed another.
    if (worker && isOtherDay && wagesOf(worker).includes(rateGBP.value)) rateGBP.value = pounds(rateAt(worker, date.value))
    return {
      ...(known?.workerId === workerId && known.lineIndex === lineIndex && known),
      workerId,
      lineIndex,
      date: date.value,
      hours: plainNumber(hours.value),
      rateGBP: plainNumber(rateGBP.value),
    }
  })
  return { workLocation: note.value, workerIds: Array.from(boxes, ({ value }) => value), staffWork }
}

/** Another worker was chosen, or one less. */
export function workersChosen(shell: Shell) {
  const { editor } = shell.page
  if (editor) paint(editorForm()?.querySelector('#privateHours') ?? null, privateHours(shell, editor))
}

/** Leaves the boxes of those whose name holds what is typed. */
export function findWorker(typed: string) {
  const isFound = finder(typed)
  for (const box of editorForm()?.querySelectorAll<HTMLElement>('#workerBoxes > *') ?? []) {
    box.hidden = !isFound(box.textContent)
  }
}
