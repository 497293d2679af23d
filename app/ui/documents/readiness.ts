// What an invoice still lacks before it can be issued, told to the user.
import { actions, B, check, items, notice } from '../../shared/builders.ts'
import { invoiceGuidance } from '../../shared/guidance.ts'
import type { Language } from '../../shared/languages.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { DETAILS, type InvoiceReadinessReview } from '../../shared/readiness.ts'
import type { Text } from '../../shared/texts/index.ts'
import { translator } from '../common/translator.ts'

const LABELS = {
  required: 'Required before issuing this invoice',
  optional: 'Optional details are missing',
  why: 'Your draft is saved. Complete only the required details below; optional settings do not block issuing.',
  proceed: 'Continue Anyway',
  details: 'Complete Missing Details',
  cancel: 'Cancel',
  draft: 'Keep Draft',
  issue: 'Issue now',
  suppress: "Don't show this warning again (optional details only)",
  source: 'Current business/client details will be used. Re-saving this draft is not needed unless VAT mode changed.',
  reset: 'Show optional invoice warnings again',

  ...DETAILS,

  // Why it is needed
  limitedName: 'UK invoices need the seller name; limited companies must use their full incorporated name.',
  sellerName: 'UK invoices need the seller name.',
  sellerAddress: 'UK invoices require the seller address.',
  soleName: 'A sole trader invoice must identify the individual and any trading name used.',
  buyerName: 'UK invoices identify the customer.',
  buyerAddress: 'UK invoice guidance requires the customer address.',
  fullVatBuyer: 'This uses the full VAT invoice format, which requires the customer name and address.',
  vatId: 'A VAT invoice must include the supplier VAT registration number.',
  vatFormat: 'Enter the complete UK VAT number. Format is checked; registration itself is not verified online.',
  vatChanged:
    'Review and save the draft again so that VAT totals can be recalculated explicitly. Saved amounts will not be changed silently.',
} as const satisfies Record<string, Text>

/** A text of the review in a language. What isn't known shows as it is called. */
export const text = (lang: Language, key: string): string =>
  Object.hasOwn(LABELS, key) ? translator(() => lang)(LABELS[key as keyof typeof LABELS]) : key

/** The review of a document, with the buttons that lead on from it. `guidance`: also to the official pages. */
export function review(readiness: InvoiceReadinessReview, { lang, guidance = true }: { lang: Language; guidance?: boolean }): Markup {
  const { documentId: id, issued, sourceChanged, required, canContinue, warningsSuppressed } = readiness
  const T = translator(() => lang)
  const say = (key: string) => text(lang, key)
  const warnings = warningsSuppressed ? [] : readiness.optional
  return html`${issued && notice(T('This is an issued record. Settings do not rewrite its original: retain it and prepare a reviewed correction or replacement.'), { warm: true })}
    ${sourceChanged && notice(say('source'))}
    ${
      required.length > 0 &&
      html`<section class="stack tight" role="alert"><h3>${say('required')}</h3>${!issued && html`<p>${say('why')}</p>`}
        ${items(
          required.map(({ code, rule, source }) => ({
            main: say(code),
            details: say(rule),
            end:
              guidance && B('inv115-guidance', 'GOV.UK / HMRC', { class: 'small', id: source === invoiceGuidance.vat ? 'vat' : 'general' }),
          })),
        )}</section>`
    }
    ${
      warnings.length > 0 &&
      html`<section class="stack tight"><h3>${say('optional')}</h3>
        <ul>${warnings.map(({ code }) => html`<li>${say(code)}</li>`)}</ul>
        ${canContinue && check(say('suppress'), 'invoice115-suppress')}</section>`
    }
    ${actions(
      canContinue && B('confirm-issue', say(warnings.length > 0 ? 'proceed' : 'issue'), { class: 'primary', id }),
      !issued && required.length + warnings.length > 0 && B('inv115-details', say('details'), { class: canContinue ? '' : 'primary', id }),
      !canContinue && B('inv115-keep', say('draft'), { id }),
      B('inv115-cancel', say('cancel'), { id }),
    )}`
}
