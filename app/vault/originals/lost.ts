import { hash } from 'node:crypto'
import { candidate } from '../../records/attachment-context.ts'
import type { BusinessRecords } from '../../shared/records.ts'
import { slots } from './slots.ts'

/**
 * Puts a page that says so in the place of originals that are whole nowhere any more: one damaged receipt must not keep years of
 * records closed. A photo just goes. Answers the names of what was lost.
 */
export function replaceLost(records: BusinessRecords, lost: ReadonlySet<string>): string[] {
  return slots(records).flatMap(({ item, put, clear }) => {
    if (!candidate(item.data) || !lost.has(item.data.sha)) return []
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

const TEXT = 'This original was damaged in every copy and could not be recovered.'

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
