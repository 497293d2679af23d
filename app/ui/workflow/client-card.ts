// The card of a client: what they owe, what was done for them, whom to ask there.
import {
  actions as buttons,
  area,
  B,
  field,
  fold,
  folds,
  grid,
  inOneLine,
  items,
  M,
  pill,
  recordHead,
  submit,
  sums,
} from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { ClientContact, ClientSite } from '../../shared/records.ts'
import type { VisibleRecords } from '../../shared/state.ts'
import { unpaidDocuments } from '../common/document-status.ts'
import type { Actions, Dialogs, Forms, Lists, Modal, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import { drawDocuments, jobPill, joined, latestFirst, less } from './pieces.ts'

type Client = VisibleRecords['clients'][number]

const documentsOf = ({ D }: UxContext, id = '') => D().documents.filter(({ clientId, deletedAt }) => clientId === id && !deletedAt)
const find = ({ D }: UxContext, id: string) => D().clients.find(client => client.id === id)

function clientCard(ux: UxContext, { id = '' }: Modal): Markup {
  const { T, D, allowed } = ux
  const client = find(ux, id)
  if (!client) return html`<p>${T('Client not found.')}</p>`
  const documents = documentsOf(ux, id)
  const jobs = D().jobs.filter(({ clientId }) => clientId === id)
  const hasOld = allowed('invoices.view') && D().historicalReceivables?.some(({ clientId }) => clientId === id)
  const late = unpaidDocuments(documents).some(({ due }) => due < today())
  const edit = allowed('clients.edit')
  const create = allowed('invoices.create') && client.active
  const entry = (type: string, { id: entryId, name }: { id: string; name: string }, details: string) => ({
    main: name,
    details,
    end: edit && B(type, T('Edit'), { class: 'small', id: `${id}|${entryId}` }),
  })
  const { contacts = [], sites = [], notes } = client
  return html`${recordHead(client.name, joined(inOneLine(client.address), client.email, client.phone), {
    end: [!client.active && pill(T('Not serviced'), 'amber'), late && pill(T('Overdue'), 'amber')],
  })}
    <div class="beside">
      <div class="most">
        ${documents.length > 0 && allowed('invoices.view') && ux.list('client-document')}
        ${folds(
          jobs.length > 0 &&
            fold(
              T('Jobs'),
              items(
                jobs.map(job => ({
                  main: [job.title, ' ', jobPill(ux, job)],
                  details: inOneLine(job.address),
                  end: B('wf-job', T('Open job'), { class: 'small', id: job.id }),
                })),
              ),
              {
                value: names(jobs.map(({ title }) => title)),
              },
            ),
          contacts.length > 0 &&
            fold(
              T('Contacts'),
              items(contacts.map(contact => entry('wf-contact', contact, joined(contact.role, contact.email, contact.phone)))),
              {
                value: names(contacts.map(({ name }) => name)),
              },
            ),
          sites.length > 0 &&
            fold(T('Sites'), items(sites.map(site => entry('wf-site', site, joined(inOneLine(site.address), site.notes)))), {
              value: names(sites.map(({ name }) => name)),
            }),
          (edit || notes) &&
            fold(T('Notes'), edit ? notesForm(ux, client) : html`<p class="plain-text">${notes}</p>`, {
              value: notes?.slice(0, 80) || '—',
            }),
        )}
      </div>
      ${client.summary && account(ux, client)}
    </div>
    ${buttons(
      create && B('client-invoice', T('New invoice'), { class: 'primary', id }),
      create && B('wf-quote-new', T('New quote'), { id }),
      edit && B('edit-client', T('Edit client'), { id }),
      hasOld && B('historical-list', T('Old invoices'), { id }),
      edit && B('wf-site', T('Add site'), { id: `${id}|` }),
      edit && B('wf-contact', T('Add contact'), { id: `${id}|` }),
    )}`
}

/** As many names as fit in a line. */
const names = (all: readonly string[]) => all.slice(0, 3).join(', ') + (all.length > 3 ? ', …' : '')

function account({ T }: UxContext, { summary = {} }: Client) {
  const { invoicedGross = 0, receivedGross = 0, outstanding = 0, contribution = 0, issuedVat = 0, jobs = [] } = summary
  const { historicalInvoiceCount = 0, settledBeforeImport = 0, historicalOverlapPaymentsPence: overlap = 0 } = summary
  const { unknownHistoricalBalances: unknown = 0 } = summary
  const before = outstanding - invoicedGross + receivedGross
  if ([invoicedGross, receivedGross, outstanding, contribution, settledBeforeImport, unknown].every(amount => amount === 0)) return false
  return html`<div>${sums([
    [T('Invoiced · gross'), M(invoicedGross)],
    ...(historicalInvoiceCount > 0 && before !== 0 ? [[T('From before you used ZRN Pane'), M(before)] as const] : []),
    [T('Received · gross'), less(receivedGross)],
    [T('Outstanding'), M(outstanding), 'total'],
    ...(issuedVat !== 0 ? [[T('VAT issued'), M(issuedVat)] as const] : []),
    ...(settledBeforeImport > 0 ? [[T('Paid before you used ZRN Pane'), M(settledBeforeImport)] as const] : []),
    ...(jobs.length > 0 ? [[T('Contribution'), M(contribution)] as const] : []),
  ])}${unknown > 0 && html`<small>${T('Old invoices with unknown payment status')}: ${unknown}</small>`}${overlap > 0 && html`<small>${T('Payments on imported copies to review')}: ${M(overlap)}</small>`}${historicalInvoiceCount > 0 && issuedVat !== 0 && html`<small>${T('VAT on imported invoices is not included. Open an original PDF to check the VAT shown.')}</small>`}</div>`
}

const notesForm = ({ T }: UxContext, { id, notes }: Client) => html`<form data-form="wf-client-notes">
  <input type="hidden" name="id" value="${id}">
  ${area(T('Notes'), 'notes', { value: notes, maxlength: 10_000 })}
  <div class="row">${submit(T('Save'), { class: 'small' })}</div>
</form>`

// ---- Sites and contacts. Their dialogs are about "client|entry"; a new one has no entry yet.

const [CONTACT, SITE] = ['wf-contact', 'wf-site'] as const

function entryOf<E extends ClientContact | ClientSite>(
  ux: UxContext,
  { id = '' }: Modal,
  list: (client: Client) => readonly E[] | undefined,
) {
  const [clientId = '', entryId = ''] = id.split('|')
  const client = find(ux, clientId)
  return { clientId, client, entry: client && list(client)?.find(({ id }) => id === entryId) }
}

const entryForm = ({ T }: UxContext, form: typeof CONTACT | typeof SITE, clientId: string, id: string | undefined, fields: Markup) =>
  html`<form data-form="${form}">
    <input type="hidden" name="clientId" value="${clientId}"><input type="hidden" name="id" value="${id}">
    ${fields}
    ${buttons(submit(T('Save')), B('close', T('Cancel')), id && B(`${form}-remove`, T('Remove'), { class: 'danger', id: `${clientId}|${id}` }))}
  </form>`

function contactForm(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { clientId, entry } = entryOf(ux, modal, ({ contacts }) => contacts)
  const fields = html`${grid(
    field(T('Name'), 'name', { value: entry?.name, required: true, maxlength: 150, wide: true }),
    field(T('Role @contact'), 'role', { value: entry?.role, maxlength: 100 }),
  )}${grid(
    field(T('Email'), 'email', { type: 'email', value: entry?.email, wide: true }),
    field(T('Phone'), 'phone', { type: 'tel', value: entry?.phone, maxlength: 50 }),
  )}`
  return entryForm(ux, CONTACT, clientId, entry?.id, fields)
}

function siteForm(ux: UxContext, modal: Modal): Markup {
  const { T } = ux
  const { clientId, entry } = entryOf(ux, modal, ({ sites }) => sites)
  const fields = html`${field(T('Name @site'), 'name', { value: entry?.name, required: true, maxlength: 150 })}
    ${area(T('Address'), 'address', { value: entry?.address, maxlength: 1000, rows: 3 })}
    ${area(T('Notes'), 'notes', { value: entry?.notes, maxlength: 1000, rows: 2 })}`
  return entryForm(ux, SITE, clientId, entry?.id, fields)
}

/** Saves one entry of a client's list, or takes it out. The card is below. */
async function change(ux: UxContext, kind: typeof CONTACT | typeof SITE, clientId: string, entry: object) {
  if (kind === CONTACT) await ux.mutate('client-details', { id: clientId, contact: entry })
  else await ux.mutate('client-site', { id: clientId, site: entry })
  ux.close()
}

const remove = (kind: typeof CONTACT | typeof SITE) => async (ux: UxContext, both: string) => {
  const [clientId = '', id = ''] = both.split('|')
  if (await confirm(ux.T('Remove this from the client card?'), { yes: ux.T('Remove') }))
    await change(ux, kind, clientId, { id, remove: true })
}

export const lists = {
  'client-document': { rows: ux => latestFirst(documentsOf(ux, ux.modal?.id)), draw: drawDocuments },
} satisfies Lists

export const dialogs = {
  'wf-client': { title: 'Client card', width: 'wide', first: '.actions .btn', draw: clientCard },
  [CONTACT]: { title: 'Contact', draw: contactForm },
  [SITE]: { title: 'Site', draw: siteForm },
} satisfies Dialogs

export const forms = {
  async 'wf-client-notes'(ux, { id = '', notes }) {
    await ux.mutate('client-details', { id, notes })
    ux.open({ type: 'wf-client', id })
  },
  [CONTACT]: (ux, { clientId = '', ...contact }) => change(ux, CONTACT, clientId, contact),
  [SITE]: (ux, { clientId = '', ...site }) => change(ux, SITE, clientId, site),
} satisfies Forms

const isCard =
  (...types: string[]) =>
  ({ modal }: UxContext) =>
    modal !== null && types.includes(modal.type)

export const actions = {
  'wf-client-open': { atOnce: true, do: (ux, id) => ux.open({ type: 'wf-client', id }) },
  // What is looked up on the card of a client or a job leads back there.
  'open-document': {
    only: isCard('wf-client', 'wf-job'),
    atOnce: true,
    do: (ux, id) => ux.open({ type: 'document', id }, { over: true }),
  },
  'edit-client': { only: isCard('wf-client'), atOnce: true, do: (ux, id) => ux.open({ type: 'client', id }, { over: true }) },
  [CONTACT]: { atOnce: true, do: (ux, id) => ux.open({ type: CONTACT, id }, { over: true }) },
  [SITE]: { atOnce: true, do: (ux, id) => ux.open({ type: SITE, id }, { over: true }) },
  'wf-contact-remove': remove(CONTACT),
  'wf-site-remove': remove(SITE),
} satisfies Actions
