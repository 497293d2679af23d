import { actions, area, B, card, check, field, grid, select, submit, topic } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import { businessType } from '../common/is-sole.ts'
import { servicesToRaise } from '../common/vat-method.ts'
import { waitingDraft } from '../documents/completing.ts'
import type { Text } from '../../shared/texts/index.ts'
import { shownWebsite } from '../../shared/website.ts'
import type { Field } from '../context.ts'
import { isMini, type Shell } from '../shell/shell.ts'
import { say } from '../shell/validity.ts'

// What can't be undone is said where it is chosen.
const OPEN: Text = 'You cannot change this after you save your first draft or expense.'
const TYPE_FIXED: Text = 'You cannot change the type of this business. If you choose another type, you start a new business.'
const VAT_FIXED: Text = 'You cannot change this any more, because you have saved records.'
const MOVE: Text =
  'If your VAT registration begins or ends, choose “Move activity to a new business” below, with the same business type, and set VAT there before your first draft.'
const DRAFTS: Text = 'You cannot change this while you have saved drafts. To choose again, delete them permanently.'

/** Whether all that has been recorded so far could still go. */
function onlyDrafts({
  documents,
  historicalReceivables,
  expenses,
  timesheets,
  workerPayments,
  bankSessions,
  sole,
}: ReturnType<Shell['D']>) {
  const others = [historicalReceivables, expenses, timesheets, workerPayments, bankSessions, sole.entries]
  return documents.every(({ issued }) => !issued) && !others.some(list => list?.length)
}

const isBegun = ({ D, page }: Shell) => D().documents.length > 0 || page.state?.businessLifecycle.hasFinancialHistory === true

/** Until when business type and VAT status can be chosen, or what has `fixed` them. The small edition can't delete drafts. */
const hint = (shell: Shell, fixed: Text): Text => (!isBegun(shell) ? OPEN : onlyDrafts(shell.D()) && !isMini(shell) ? DRAFTS : fixed)

/** An Owner has a way out, but not in the small edition. */
const mayMove = (shell: Shell) => hint(shell, VAT_FIXED) === VAT_FIXED && !isMini(shell) && shell.page.state?.currentUser.role === 'Owner'

export function vatHint(shell: Shell) {
  const more = mayMove(shell) ? shell.T(MOVE) : !isBegun(shell) && servicesToRaise(shell)
  return [shell.T(hint(shell, VAT_FIXED)), more].filter(Boolean).join(' ')
}

/** Said as soon as it is ticked, and at the save, which would be refused with all that was typed beside it. */
export function checkVatStatus(shell: Shell, field: Field) {
  const box = field as HTMLInputElement
  const isFixed = box.checked !== shell.D().company.vatRegistered && isBegun(shell)
  // Whoever read on that no procedure is available would not take the way out.
  const refused = shell.T(
    mayMove(shell)
      ? MOVE
      : 'VAT registration cannot be changed here after financial records have been saved. Existing records and historical totals are unchanged. An effective-dated VAT status change procedure is required and is not available in this version. Keep the current status; do not enter records under a new VAT status until that procedure is supported.',
  )
  box.setCustomValidity(isFixed ? refused : '')
  if (isFixed) say(box, shell, refused)
}

/** What new documents say about the business. The logo stands outside the form: choosing one leaves alone what is being typed. */
export function companyCard(shell: Shell) {
  const { T, D } = shell
  const { company, tax } = D()
  const type = businessType(shell)
  const country = tax.country === 'GB' ? T('United Kingdom') : T('Unsupported legacy country: {country}', { country: tax.country })
  return card([
    waitingDraft(shell),
    html`<form class="long" data-form="company">
      ${topic(
        T('Business details'),
        null,
        grid(
          select(
            T('Business type'),
            'businessType',
            [
              ['limited', T('Limited company')],
              ['sole', T('Sole trader / self-employed')],
            ],
            type,
            { wide: true, hint: T(hint(shell, TYPE_FIXED)) },
          ),
          html`<div class="field"><span class="label">${T('Business country')}</span><span class="value">${country}</span></div>`,
        ),
        html`<div id="soleLegalFields" class="stack tight"${type !== 'sole' && html` hidden`}>${field(
          T('Sole trader legal full name · shown on invoices'),
          'soleTraderName',
          {
            value: company.soleTraderName,
            hint: T(
              'For Sole trader: enter your legal full name and your trading name below. Your address must accept legal documents. UTR stays private in the Sole trader profile.',
            ),
          },
        )}</div>`,
        grid(
          field(T('Full company / trader name'), 'name', { value: company.name, long: true }),
          area(T('Business address'), 'address', { value: company.address }),
          field(T('Business email'), 'email', { type: 'email', value: company.email, wide: true }),
          field(T('Phone'), 'phone', { value: company.phone }),
          field(T('Website'), 'website', { value: shownWebsite(company.website), wide: true }),
          field(T('Company number — if applicable'), 'companyNumber', { value: company.companyNumber }),
        ),
      )}
      ${topic(
        T('VAT'),
        T(
          'Turnover does not switch VAT on automatically. Tick this only when your HMRC VAT registration is effective, and enter your VAT number before issuing a VAT invoice.',
        ),
        check(T('My business is VAT registered'), 'vatRegistered', {
          checked: company.vatRegistered,
          hint: vatHint(shell),
        }),
        grid(
          field(T('VAT registration number'), 'vatNumber', {
            value: company.vatNumber,
            wide: true,
            hint: `${T('Standard or cash accounting: you choose it in “Tax planning”, which the view “Full” shows.')} ${T('VAT is not worked out here for the Flat Rate Scheme.')}`,
          }),
        ),
      )}
      ${topic(
        T('Invoices'),
        T('Invoices are produced in English and GBP. Use only details that belong on your business documents.'),
        area(T('Payment terms'), 'terms', { value: company.terms }),
      )}
      ${actions(submit(T('Save business details')))}
    </form>`,
    topic(
      T('Logo'),
      null,
      company.logo && html`<img class="logo" src="${company.logo}" alt="${T('Company logo')}" width="${company.logoWidth ?? 130}">`,
      B('logo', T('Add or replace logo'), { icon: 'photo' }),
    ),
  ])
}
