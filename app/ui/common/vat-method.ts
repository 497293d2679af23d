import { M } from '../../shared/builders.ts'
import { isIssuedInvoice } from '../../shared/finance.ts'
import { balance } from '../../shared/invoice-status.ts'
import { portion, sum } from '../../shared/money-math.ts'
import type { UxContext } from '../context.ts'

/** Said before a business becomes VAT registered: whoever sells zero-rated goods would bill VAT on them. */
export function servicesToRaise({ T, D }: Pick<UxContext, 'T' | 'D'>): string | false {
  const { company, services } = D()
  const said = 'With VAT registration, saved services at 0% change to 20%. If some are zero-rated, set them back under “{services}”.'
  return !company.vatRegistered && services.some(({ vat }) => vat === 0) && T(said, { services: T('Saved services') })
}

/**
 * What stands beside the choice between invoices and payments: after a change, what is unpaid would be in two VAT returns, or in none. Whoever
 * has recorded nothing yet chooses for the first time.
 */
export function beforeVatChange({ T, D, state }: Pick<UxContext, 'T' | 'D' | 'state'>): string | false {
  const { company, tax, documents } = D()
  if (!company.vatRegistered || !state.businessLifecycle.hasFinancialHistory) return false
  const unpaid = documents.filter(document => isIssuedInvoice(document) && balance(document) > 0)
  const vat = sum(unpaid, document => document.vat - portion(document.vat, document.total - balance(document), document.total))
  const effect =
    tax.vatBasis === 'cash'
      ? 'VAT on earlier unpaid invoices (up to {amount} now) and expenses would be in no return. Add it to that last one.'
      : 'VAT already declared on unpaid invoices (up to {amount} now) and expenses would count again when they are paid. Leave it out of those returns.'
  return `${T('Before you change this, finish your last VAT return with the present method: the new method then applies to all periods.')} ${T(effect, { amount: M(vat) })}`
}
