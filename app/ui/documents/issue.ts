import { M, notice, recordHead } from '../../shared/builders.ts'
import { add, today } from '../../shared/business-date.ts'
import { locked } from '../../shared/closed-periods.ts'
import { html, type Markup, nothing } from '../../shared/markup.ts'
import type { InvoiceReadinessReview } from '../../shared/readiness.ts'
import type { BusinessDocument } from '../../shared/records.ts'
import { invoiceClosed } from '../common/closed-period.ts'
import { invoicedNotice } from '../common/invoiced-before.ts'
import { onItsWay } from '../common/on-its-way.ts'
import type { Modal } from '../context.ts'
import { named } from './completing.ts'
import { review } from './readiness.ts'
import { isMini, type Shell } from '../shell/shell.ts'

/** A day that was hardly meant: another year was typed. It decides in which tax year and VAT quarter the invoice counts. */
const unlikelyDay = ({ date, supply }: BusinessDocument) => [date, supply].find(day => day > add(today(), 31) || day < add(today(), -330))

/** The last look before a document gets its number, and what stands in the way of that. */
export function issueReview(shell: Shell, { id, readiness }: Modal): Markup {
  const { T, day, D, allowed, page } = shell
  const document = D().documents.find(document => document.id === id)
  if (!document || !readiness) return nothing
  // It also tells what a correction lacks.
  const meaning = T('This assigns a permanent number and locks the document details. Review before continuing.')
  // A draft that waited, or one that caught up with a repeat.
  const isDraft = !document.issued && document.kind === 'invoice'
  const isLate = isDraft && document.due < today()
  // Where VAT counts by payments, that of a late invoice is in the return of the day it is paid.
  const isVatPast = isDraft && document.vat > 0 && allowed('tax.view') && D().tax.vatBasis !== 'cash' && locked(D(), document.supply)
  const late = T('The due date is {date}, so this invoice will be overdue as soon as you issue it.', { date: day(document.due) })
  const unlikely = isDraft && unlikelyDay(document)
  return html`${recordHead(document.client.name, '', { end: html`<b>${M(document.total)}</b>` })}
    ${!document.issued && html`<p>${meaning}</p>`}
    ${!document.issued && onItsWay(shell.ux())}
    ${isDraft && invoiceClosed(shell, document)}
    ${isVatPast && notice(T('The VAT then counts in that period. If you have sent that VAT return already, include it in your next one yourself.'), { warm: true })}
    ${isLate && notice(late, { warm: true })}
    ${unlikely && notice(T('Check the year of this date: {date}. It cannot be changed once the invoice is issued.', { date: day(unlikely) }), { warm: true })}
    ${!document.issued && invoicedNotice(shell, document)}
    ${review(named(shell, readiness as InvoiceReadinessReview), { lang: page.lang, guidance: !isMini(shell) })}`
}
