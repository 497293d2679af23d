// What several screens of the working year are made of.
import { B, type Choice, M, pill, table, tabs, type Tone, twoLines } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Job, Pence } from '../../shared/records.ts'
import type { VisibleDocument, VisibleRecords } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { badge } from '../common/document-status.ts'
import type { UxContext } from '../context.ts'

type Ux = Pick<UxContext, 'T'>

/** An amount that is taken off. */
export const less = (amount: Pence) => M(-amount)

/** The filters of a list, each with how many rows it lets through. */
export function filters<R>(
  { T, filter }: Pick<UxContext, 'T' | 'filter'>,
  rows: readonly R[],
  all: Readonly<Record<string, readonly [label: Text, lets: (row: R) => boolean]>>,
): Markup {
  const choices = Object.entries(all).map(
    ([value, [label, lets]]): Choice => [value, html`${T(label)} <small>${rows.filter(lets).length}</small>`],
  )
  return tabs('wf-filter', choices, Object.hasOwn(all, filter) ? filter : 'all')
}

const STATUSES: Readonly<Record<Job['status'], readonly [Text, Tone]>> = {
  planned: ['Planned', 'neutral'],
  active: ['Active @job', 'blue'],
  completed: ['Completed @job', 'green'],
  cancelled: ['Cancelled @job', 'neutral'],
}
export const jobStatuses = ({ T }: Ux): Choice[] => Object.entries(STATUSES).map(([status, [label]]) => [status, T(label)])

/** How a job stands. One that is done but not invoiced is money that waits. */
export function jobPill({ T }: Ux, { status, summary }: VisibleRecords['jobs'][number]): Markup {
  if (summary?.completedNotInvoiced) return pill(T('To invoice'), 'amber')
  const [label, tone] = STATUSES[status]
  return pill(T(label), tone)
}

/** Of one day, what was entered last comes first. */
export function latestFirst<R extends { date: string }>(rows: readonly R[]): R[] {
  return rows.toReversed().toSorted((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0))
}

/** The invoices and quotations of a job or a client. */
export const drawDocuments = ({ T, day }: Pick<UxContext, 'T' | 'day'>, documents: readonly VisibleDocument[]) =>
  table(
    T('Invoices & quotes'),
    [{ label: T('Document') }, { label: T('Total'), kind: 'number' }, { label: T('Status') }, { label: '', kind: 'buttons' }],
    documents.map(document => [
      twoLines(document.number ?? T('Draft'), `${T(document.kind === 'quote' ? 'Quotation' : 'Invoice')} · ${day(document.date)}`),
      M(document.total),
      badge(T, document),
      B('open-document', T('Open'), { class: 'small', id: document.id, opens: true }),
    ]),
  )

export const joined = (...parts: readonly (string | false | undefined | null)[]) => parts.filter(Boolean).join(' · ')
