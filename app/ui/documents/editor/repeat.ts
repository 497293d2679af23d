import { B, notice } from '../../../shared/builders.ts'
import { html, type Markup, nothing } from '../../../shared/markup.ts'
import { refusal } from '../../../shared/refusal.ts'
import { forToday } from '../../../shared/repeated-document.ts'
import type { VisibleDocument } from '../../../shared/state.ts'
import { paint } from '../../common/paint.ts'
import { inlineHelp } from './sections.ts'
import type { Shell } from '../../shell/shell.ts'
import type { Editor, Source } from './editor.ts'
import { editorForm } from './fields.ts'

/** The client's latest issued invoice that still counts. */
export function lastClientInvoice(documents: readonly VisibleDocument[], clientId: string): VisibleDocument | undefined {
  const when = ({ date, issuedAt, createdAt }: VisibleDocument) => `${date} ${issuedAt ?? createdAt ?? ''}`
  return documents
    .filter(document => document.clientId === clientId && document.kind === 'invoice' && document.issued)
    .filter(document => !document.archived && !document.deletedAt)
    .reduce<VisibleDocument | undefined>((last, document) => (last && when(last) >= when(document) ? last : document), undefined)
}

/** Offers to begin with what the client was billed last time. */
export function repeatClientChoice({ T, D }: Shell, { id, kind, clientId }: Editor): Markup {
  const last = id === null && kind === 'invoice' && lastClientInvoice(D().documents, clientId)
  if (!last) return nothing
  const help =
    'Copy the latest issued invoice for this client. Review the shifted work dates and change hours below; totals update immediately. No payment or email is copied.'
  return html`<small>${T('Same work as last time?')}</small>${inlineHelp({ T }, help)}
    ${B('x-repeat-last', `${T('Repeat last invoice')} · ${last.number}`, { class: 'small', id: last.id })}`
}

export function updateRepeatChoice(shell: Shell) {
  const { editor } = shell.page
  if (editor) paint(editorForm()?.querySelector('#repeatClientSlot') ?? null, repeatClientChoice(shell, editor))
}

/** A copy for today. What is private, paid, sent or numbered stays behind. */
export const repeated = (source: VisibleDocument, books: Parameters<typeof forToday>[1]): Source => ({
  ...source,
  ...forToday(source, books),
  id: null,
  staffWork: [],
  workerIds: [],
  jobId: '',
  workLocation: '',
})

/** What a repeated document says of itself. */
export const repeatNotice = ({ T }: Shell, { repeatSource }: Editor) =>
  repeatSource !== undefined &&
  notice(
    `${T('Repeated from')} ${repeatSource} · ${T('Dates updated. Review each work date and edit quantities/hours; a new number is assigned on issue. Private staff hours must be entered again.')}`,
  )

const STEPS = [
  [-0.5, '−'],
  [0.5, '+'],
] as const

/** The same work rarely takes the same time. */
export const repeatHours = ({ T }: Shell, { repeatSource, lines }: Editor) =>
  repeatSource !== undefined &&
  lines.some(({ unit }) => unit === 'hours') &&
  html`<div class="row">${lines.map(
    ({ unit, quantity }, i) =>
      unit === 'hours' &&
      html`<div class="row">${STEPS.map(([step, sign]) =>
        B('x-add-repeat-hours', `${T('Row')} ${i + 1} · ${T('{hours} h', { hours: `${sign}0.5` })}`, {
          class: 'small',
          id: `${i}:${step}`,
          disabled: step < 0 && !(Number(quantity) > 0.5),
        }),
      )}</div>`,
  )}</div>`

export function addHours({ lines }: Editor, id: string) {
  const [index, step] = id.split(':').map(Number)
  const line = lines[index ?? -1]
  const hours = Math.round((Number(line?.quantity) + (step ?? 0)) * 1000) / 1000
  if (line?.unit !== 'hours' || Math.abs(step ?? 0) !== 0.5 || !(hours > 0)) {
    throw refusal('Hours must remain above zero. Remove the row if no work was done.')
  }
  line.quantity = String(hours)
}
