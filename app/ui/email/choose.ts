import { actions, B, type Column, empty, M, submit, table, twoLines } from '../../shared/builders.ts'
import { valid } from '../../shared/email-address.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { VisibleDocument } from '../../shared/state.ts'
import type { Form, List, UxContext } from '../context.ts'
import { openReview } from './review.ts'

const LIST = 'email-documents'
/** So many can be sent at once. Older ones are found by searching. */
export const MOST = 100

/** What is typed stands outside the rows that are drawn again with each tick. */
let earliest = ''
export const forget = () => {
  earliest = ''
}

/** Approved, and not with the client as far as is known. */
const underWay = ({ D }: UxContext) =>
  D().email?.messages.filter(({ kind, status }) => kind === 'document' && status !== 'accepted' && status !== 'cancelled') ?? []

/** Issued documents that nobody has sent, and that don't wait to be sent. The newest first. */
export function unsent(ux: UxContext): VisibleDocument[] {
  const chosen = new Set(underWay(ux).map(({ documentId }) => documentId))
  return ux
    .D()
    .documents.filter(({ id, issued, archived, deletedAt, sentAt, manualSentAt }) => {
      return issued && !archived && !deletedAt && !sentAt && !manualSentAt && !chosen.has(id)
    })
    .toReversed()
}

const isReachable = ({ client }: VisibleDocument) => valid(client.email.trim())

export const documents: List<VisibleDocument> = {
  rows: (ux, found) =>
    unsent(ux)
      .filter(({ number, client }) => found(`${client.name} ${number ?? ''}`))
      .slice(0, MOST),
  tick: (_, document) => isReachable(document) && document.id,
  draw({ T, day }, rows, boxes) {
    if (!rows.length) return empty(T('No documents match this search'), '')
    const columns: Column[] = [
      { label: boxes.all(T('Select visible documents')), kind: 'check' },
      { label: T('Document'), kind: 'date' },
      { label: T('Recipient') },
      { label: T('Due'), kind: 'date' },
      { label: T('Amount'), kind: 'number' },
      { label: '', kind: 'buttons' },
    ]
    return table(
      T('Choose documents'),
      columns,
      rows.map(document => {
        const { id, number, date, client, due, total } = document
        const reachable = isReachable(document)
        return [
          reachable ? boxes.one(id, number ?? '') : html`<input type="checkbox" disabled aria-label="${number}">`,
          twoLines(number, day(date)),
          twoLines(
            client.name,
            reachable ? client.email : T('Add the recipient email to send by email. You can still save the invoice and export its PDF.'),
          ),
          day(due),
          M(total),
          B('open-document', T('Open'), { class: 'small', id, opens: true }),
        ]
      }),
    )
  },
}

/** There is nothing to choose. Whoever reads that everything is sent waits for money: what still lies in the queue isn't. */
function nothingLeft(ux: UxContext): Markup {
  const { T } = ux
  const messages = underWay(ux)
  const isStuck = messages.some(({ status }) => status === 'failed' || status === 'uncertain')
  const title = isStuck ? 'Emails to check' : messages.length > 0 ? 'Emails waiting to be sent' : 'Everything is sent'
  const log = messages.length > 0 && B('x5-tab', T('Message log'), { id: 'log' })
  return empty(T(title), T('Documents you have issued but not sent appear here.'), log)
}

/** The tab on which documents are chosen that shall go out. */
export function chooseDocuments(ux: UxContext): Markup {
  const { T, search, list } = ux
  if (!unsent(ux).length) return nothingLeft(ux)
  return html`<form class="long" data-form="x5-preview">
    <div class="row">
      <input${attributes({ placeholder: T('Find client or invoice number'), 'aria-label': T('Search documents'), ...search(LIST) })}>
      <small>${T('Up to 100. Review each recipient before confirming.')}</small>
    </div>
    ${list(LIST)}
    ${actions(
      submit(T('Preview recipients and content')),
      html`<label class="row">${T('Send no earlier than')} <input${attributes({ type: 'datetime-local', name: 'when', value: earliest })}></label>`,
    )}
  </form>`
}

export const form: Form = {
  draft: false,
  send: (ux, { when = '' }) => openReview(ux, { ids: ux.ticked(LIST), kind: 'document', when: when || null }),
  change: {
    when(_, { value }) {
      earliest = value
    },
  },
}
