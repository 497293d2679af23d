import { B, notice } from '../../shared/builders.ts'
import type { CloudAccountStatus } from '../../shared/cloud.ts'
import { message } from '../../shared/error-messages.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { isCode } from '../../shared/messages/index.ts'
import type { UxContext } from '../context.ts'

interface Failed {
  errorCode?: string | null | undefined
  errorDiagnostic?: CloudAccountStatus['errorDiagnostic']
}

/** Why the account can't go on, with what support needs to know. `inBusiness`: Help is a page there, with the report for support. */
export function accountTrouble(
  { T, locale }: UxContext,
  { errorCode, errorDiagnostic }: Failed,
  { inBusiness = true } = {},
): Markup | false {
  if (!errorCode) return false
  const { stage, bindingOutcome, httpStatus, serverError } = errorDiagnostic ?? {}
  const facts = [errorCode, bindingOutcome ? `${stage} / ${bindingOutcome}` : stage, httpStatus && `HTTP ${httpStatus}`, serverError]
  const text = message(isCode(errorCode) ? { code: errorCode } : { error: errorCode }, locale())
  // The code is for support, not for its reader.
  return notice(
    html`${stage ? text.replace(` [${errorCode}]`, '') : text}${stage && html`<small>${facts.filter(Boolean).join(' · ')}</small>`}`,
    { warm: true, role: 'alert', buttons: inBusiness && B('nav', T('Help'), { 'data-view': 'help', class: 'small' }) },
  )
}
