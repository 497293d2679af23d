import type { AppWindow } from '../host/host.ts'
import { isWhole } from '../records/values.ts'
import { typeOf } from '../shared/document-mime.ts'
import { type Failure, type PageImage, PDF_FAILURES } from '../shared/pdf-preview.ts'
import { codedRefusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'

const PATIENCE = 25_000
const LARGEST_ANSWER = 24 * 1024 * 1024

/** The call that draws a page of a PDF where there is a canvas. */
export function script(pdf: unknown, page: unknown = 1): string {
  if (!(pdf instanceof Uint8Array) || pdf.length > LIMITS.receipt || !isWhole(page, 1, 1000)) throw codedRefusal('PDF_INVALID_INPUT')
  return `ZRNPDFPreview.render('${Buffer.from(pdf).toString('base64')}', ${page})`
}

/** What went wrong, wherever it did: a failure in the page comes here as a message with its code in it. */
export function diagnostic(error: unknown): Failure {
  const { code = '', message = '' } = (error ?? {}) as { code?: string; message?: string }
  return PDF_FAILURES.find(failure => `${code} ${message}`.includes(failure)) ?? 'PDF_PREVIEW_UNAVAILABLE'
}

function check(answer: unknown, page: unknown): PageImage {
  const image = (answer ?? {}) as Partial<Record<keyof PageImage, unknown>>
  const sound =
    image.type === 'image/png' &&
    typeof image.data === 'string' &&
    image.data.length <= LARGEST_ANSWER &&
    image.page === page &&
    isWhole(image.pages, Number(page), 1000) &&
    typeOf(Buffer.from(image.data.slice(0, 16), 'base64')) === 'image/png'
  if (!sound) throw codedRefusal('PDF_PREVIEW_RESULT_INVALID')
  return answer as PageImage
}

/** A page of a PDF as a picture, drawn by the program's own page. */
export async function fromWindow(window: AppWindow | undefined, pdf: Uint8Array, page: unknown = 1): Promise<PageImage> {
  let timer: ReturnType<typeof setTimeout> | undefined
  try {
    if (!window?.alive) throw codedRefusal('PDF_PREVIEW_CANCELLED')
    const late = new Promise<never>((_, fail) => {
      timer = setTimeout(() => {
        window.evaluate('ZRNPDFPreview.cancel()').catch(() => {})
        fail(codedRefusal('PDF_PREVIEW_TIMEOUT'))
      }, PATIENCE)
    })
    return check(await Promise.race([window.evaluate(script(pdf, page), { limit: LARGEST_ANSWER + 1000 }), late]), page)
  } catch (error) {
    throw codedRefusal(diagnostic(error))
  } finally {
    clearTimeout(timer)
  }
}
