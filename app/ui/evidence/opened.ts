import type { OperationReview, StatementReading } from '../../shared/source-documents.ts'
import type { Modal } from '../context.ts'

export type Values = Readonly<Record<string, string>>

/** The dialog of one original, with all that is typed into it. */
export interface Opened extends Modal {
  id: string
  /** Of this opening of the form: the same one never records twice. */
  requestId: string
  /** Shows what was recorded in place of the form. */
  ready?: boolean
  savedId?: string | undefined
  kind?: string
  /** Of the form. None: nobody has touched it. */
  values?: Values | undefined
  review?: OperationReview | undefined
  /** Why this may have been recorded already. */
  warning?: string | undefined
  /** Of the document itself: its date and notes. */
  details?: { date: string; notes: string } | undefined
  reading?: StatementReading
  year?: string
  sterling?: boolean
  readingPage?: number
}
