/** Why a page of a PDF couldn't be drawn. The first of them that a failure names is the reason. */
export const PDF_FAILURES = [
  'PDF_PASSWORD_REQUIRED',
  'PDF_ENGINE_UNAVAILABLE',
  'PDF_INVALID_INPUT',
  'PDF_PREVIEW_CANCELLED',
  'PDF_PAGE_OUT_OF_RANGE',
  'PDF_PAGE_TOO_LARGE',
  'PDF_DOCUMENT_UNREADABLE',
  'PDF_PREVIEW_TIMEOUT',
  'PDF_PREVIEW_RESULT_INVALID',
] as const
export type Failure = (typeof PDF_FAILURES)[number] | 'PDF_PREVIEW_UNAVAILABLE'

/** One page of a PDF, drawn. */
export interface PageImage {
  type: 'image/png'
  /** Base64. */
  data: string
  width: number
  height: number
  page: number
  pages: number
  engine: string
}
