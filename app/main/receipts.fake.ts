import { hash, randomBytes } from 'node:crypto'
import { business } from './sample.fake.ts'
import type { Attachment, BusinessRecords, LocalObjectReference } from '../shared/records.ts'

export const KEY = Buffer.alloc(32, 7)

/** A PDF of so many bytes, each time another one. */
export const pdf = (size = 1000): Buffer => Buffer.concat([Buffer.from('%PDF-'), randomBytes(size - 5)])

const attachment = (file: Buffer, name = 'receipt.pdf'): Attachment => ({
  name,
  type: 'application/pdf',
  data: file.toString('base64'),
})

export function addReceipt(records: BusinessRecords, file: Buffer): void {
  const expense = {
    id: `expense-${records.expenses.length + 1}`,
    date: '2026-10-01',
    amount: 100,
    vat: 0,
    category: 'Other',
    description: 'Nails',
  }
  records.expenses.push({ ...expense, attachment: attachment(file) })
}

/** A business with a receipt for each of these files. */
export function withReceipts(...files: Buffer[]): BusinessRecords {
  const records = business()
  for (const file of files) addReceipt(records, file)
  return records
}

/** The largest receipts, in bytes: as photos are. */
export const LARGEST = { bytes: 400_000 }

/** The receipt with this number: always the same, of a size of its own. */
export function numbered(number: number): Buffer {
  const digest = hash('sha256', String(number), 'buffer')
  return Buffer.concat([Buffer.from('%PDF-'), Buffer.alloc(1000 + (digest.readUInt32LE(0) % LARGEST.bytes), digest)])
}

/** What the receipts refer to, once they lie in a store. */
export const references = ({ expenses }: BusinessRecords) => expenses.map(({ attachment }) => attachment?.data as LocalObjectReference)
