import { shortDate } from '../dates.ts'
import { languageOf } from '../languages.ts'
import { isObject } from '../members.ts'
import { DETAILS } from '../readiness.ts'
import { dictionaryText, textIn } from '../texts/dictionary.ts'
import { fill, type Values } from '../texts/fill.ts'
import { shown } from '../texts/shown.ts'
import { classify, reservedWorkReference } from './classify.ts'
import { type Code, isCode, labels } from './index.ts'

/** These two codes open the review of what an invoice still lacks, so they only travel with that record. */
type ReadinessCode = 'INVOICE_DETAILS_REQUIRED' | 'INVOICE_REVIEW_CHANGED'

/** The answer of an operation that failed, as the page receives it. */
export interface Failure {
  ok: false
  /** The English message. */
  error: string
  code: Code | ReadinessCode
  invoiceReadiness?: object
  folderItemId?: string
  /** A message with values in it is no key of the table of texts: its template is, and the values go with it. */
  template?: string
  values?: Values
}

const isReadinessCode = (code: unknown): code is ReadinessCode => code === 'INVOICE_DETAILS_REQUIRED' || code === 'INVOICE_REVIEW_CHANGED'

/** Turns whatever an operation threw into its failure. Only codes that have a text reach the page. */
export function wire(thrown: unknown): Failure {
  const { message, code, invoiceReadiness, folderItemId, template, values } = isObject(thrown) ? thrown : {}
  const error = typeof message === 'string' ? message : ''
  const failure: Failure =
    isReadinessCode(code) && isObject(invoiceReadiness)
      ? { ok: false, error, code, invoiceReadiness }
      : { ok: false, error: error || 'Operation failed.', code: isCode(code) ? code : classify(error) }
  if (!failure.invoiceReadiness && typeof folderItemId === 'string' && /^[0-9a-f]{64}$/.test(folderItemId))
    failure.folderItemId = folderItemId
  if (typeof template === 'string' && isObject(values)) Object.assign(failure, { template, values })
  return failure
}

const withoutCode =
  /^(LEGAL_REVIEW_REQUIRED|UPDATE_SIGNATURE_TIMEOUT|EMAIL_TEMPLATE_INVALID|PDF_BATCH_EMPTY)$|^(CLOUD116|SYNC|GOOGLE|GMAIL|HISTORICAL|FOLDER)_/

/**
 * The reason that a refusal gives is the sentence of another one, what an invoice lacks has names, and days have the form of each language:
 * they read in the same one.
 */
function worded(values: Values, language: string): Values {
  const { reason, codes, day, start } = values
  const say = (english: string) => dictionaryText(english, language) ?? english
  const nameOf = (code: string) => say(Object.hasOwn(DETAILS, code) ? DETAILS[code as keyof typeof DETAILS] : code)
  return {
    ...values,
    ...(typeof reason === 'string' && { reason: say(reason) }),
    ...(typeof day === 'string' && { day: shortDate(languageOf(language), day) }),
    ...(typeof start === 'string' && { start: shortDate(languageOf(language), start) }),
    ...(typeof codes === 'string' && { codes: codes.split(', ').map(nameOf).join(', ') }),
  }
}

/** What the user reads of a failure. The page finds the refusal's own sentence in its table of texts; the main side words the code. */
export function message(failure?: Partial<Pick<Failure, 'error' | 'template' | 'values'>> & { code?: string }, language = 'en'): string {
  const { error = '', template, values } = failure ?? {}
  const own = template && values ? dictionaryText(template, language) : dictionaryText(error, language)
  if (own) return values ? fill(shown(own), worded(values, language)) : shown(own)
  const code = isCode(failure?.code) ? failure.code : classify(error)
  const text = textIn(labels[code], language) ?? labels[code].en
  const reference = code === 'WORK_ORIGIN_RESERVED' ? reservedWorkReference(error) : undefined
  return text + (withoutCode.test(code) ? '' : ` [${code}]`) + (reference === undefined ? '' : ` · ${reference}`)
}
