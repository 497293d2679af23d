import { hash } from 'node:crypto'
import { reference, type Resolver } from '../../records/attachment-context.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { wholeIn } from './container.ts'
import { slots } from './slots.ts'

/**
 * Puts the originals themselves into records that refer to them, for a place where there can be no store. What is whole nowhere can't be
 * awaited there: a page that says so takes its place, and a photo just goes. Answers the names of these.
 */
export function inline(records: BusinessRecords, source: Resolver): string[] {
  return slots(records).flatMap(({ item, put, clear }) => {
    if (!reference(item.data)) return []
    const bytes = wholeIn(source, item.data)
    if (bytes) {
      put({ data: Buffer.from(bytes).toString('base64') })
      return []
    }
    if (clear) clear()
    else
      put({
        type: 'application/pdf',
        data: PAGE.toString('base64'),
        ...(item.size && { size: PAGE.length }),
        ...(item.sha256 && { sha256: DIGEST }),
      })
    return [item.name]
  })
}

const TEXT = 'This original was not found, or damaged, when these records were restored.'

const PAGE = pdf([
  '<</Type/Catalog/Pages 2 0 R>>',
  '<</Type/Pages/Kids[3 0 R]/Count 1>>',
  '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
  `<</Length ${TEXT.length + 34}>>stream\nBT /F 12 Tf 60 760 Td (${TEXT}) Tj ET\nendstream`,
  '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
])

const DIGEST = hash('sha256', PAGE)

function pdf(objects: readonly string[]): Buffer {
  let text = '%PDF-1.4\n'
  const places = objects.map((object, i) => {
    const place = text.length
    text += `${i + 1} 0 obj${object}endobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const count = objects.length + 1
  return Buffer.from(
    `${text}xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${count}/Root 1 0 R>>\nstartxref\n${text.length}\n%%EOF\n`,
  )
}
