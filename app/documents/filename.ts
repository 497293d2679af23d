import type { BusinessDocument } from '../shared/records.ts'

/** What a document's PDF is called, wherever it is saved, sent or packed. */
export function filename({ id, number, client, date }: Pick<BusinessDocument, 'id' | 'number' | 'client' | 'date'>): string {
  const draft = client.name && date ? `Draft-${client.name}-${date}-${id.slice(0, 8)}` : `Draft-${id}`
  const name = (number || draft).replace(/[<>:"/\\|?*\p{Cc}]/gu, '_').replace(/[.\s]+$/, '')
  // A sign of two units that is cut in half can't be written to a disk.
  return `${name.slice(0, 120).replace(/[\ud800-\udbff]$/, '')}.pdf`
}
