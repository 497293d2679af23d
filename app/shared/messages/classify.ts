import { type Code, isCode, labels } from './index.ts'

// These refusals mention a password or a valid number, which the patterns below would take for something else.
const exact = new Map<string, Code>([
  [labels.WORKER_NI_INVALID.en, 'WORKER_NI_INVALID'],
  [labels.WORKER_NI_DUPLICATE.en, 'WORKER_NI_DUPLICATE'],
  ['Changing a login name requires a new password.', 'USER_RENAME_PASSWORD_REQUIRED'],
  ['Transfer ownership first; the last Owner cannot be removed.', 'LAST_OWNER_REQUIRED'],
  [labels.INVOICE_RESTORE_CLOSED_PERIOD.en, 'INVOICE_RESTORE_CLOSED_PERIOD'],
  [labels.DOCUMENT_DELETED.en, 'DOCUMENT_DELETED'],
  [labels.WORK_ORIGIN_RESERVED.en, 'WORK_ORIGIN_RESERVED'],
  ['Review and accept the current terms in Help before making changes.', 'LEGAL_REVIEW_REQUIRED'],
])

// The first pattern that fits decides, so the order counts.
const patterns: readonly (readonly [code: Code, ...fits: RegExp[]])[] = [
  ['DST_GAP', /London time is skipped/],
  ['DST_REPEAT', /London time occurs twice/],
  ['DUPLICATE', /^Possible duplicate/],
  ['PERMISSION', /permission denied|access denied/i],
  ['AUTH', /password|recovery key|decrypt|authentication failed/i],
  ['LOCKED', /session changed|unlock|locked|log ?in/i],
  ['READ_ONLY', /read.only|usb.*office/is],
  ['EMAIL', /email.*valid|valid.*email/is],
  ['UNSUPPORTED', /not supported|supports.*only|outside.*support|tax year.*only/is],
  ['DATE', /\b(dates?|months?)\b|\byears?\b.*\bperiod\b/is, /valid|choose|after|before|outside/i],
  ['BUSY', /in progress|finishing|closing|busy/i],
  ['STORAGE', /enospc|eio|eacces|cannot restore|backup.*fail|storage.*fail|vault.*corrupt/is],
  ['NETWORK', /smtp|econn|etimedout|enotfound|network|internet/i],
  ['NUMBER', /^(RATE_RANGE|REF_MONEY)$/],
  ['NUMBER', /amount|rate|hours|number|discount/i, /valid|above|below|exceed|between|limit/i],
  ['VALIDATION', /^(choose|enter|(add|check|confirm|select|maximum|invalid) )/i],
]

/** The code for an English error text that came without one. */
export function classify(error: unknown): Code {
  const text = typeof error === 'string' ? error : ''
  return (
    exact.get(text) ??
    (reservedWorkReference(text) === undefined ? undefined : 'WORK_ORIGIN_RESERVED') ??
    (isCode(text) ? text : undefined) ??
    patterns.find(([, ...fits]) => fits.every(fit => fit.test(text)))?.[0] ??
    'FAILED'
  )
}

/** The invoice that has reserved the recorded work, as the refusal names it: a number, or a draft with its client. */
export function reservedWorkReference(text: string): string | undefined {
  if (text === labels.WORK_ORIGIN_RESERVED.en) return undefined
  return /^This recorded work is already reserved by (.+)\. Review that invoice before restoring or issuing this one\.$/s.exec(text)?.[1]
}
