// The PDF that somebody has chosen for an old invoice. It is held here until that is saved, and never kept anywhere else.
import { hash } from 'node:crypto'
import type { Main } from '../contract.ts'
import { invoiceKey } from '../records/documents/invoice-key.ts'
import { id } from '../records/helpers.ts'
import type { DocumentPreview } from '../shared/document-preview.ts'
import type { ChosenOriginal } from '../shared/old-invoices.ts'
import type { Company, OldInvoice, Pence } from '../shared/records.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { pence } from './entry.ts'
import { originalName } from './original.ts'
import { canConfirmUnspecifiedVAT, invoiceDirection, vatMissingFromTotals } from './recognised.ts'
import type { WithRegister } from './stored.ts'

/** Whether the VAT of an invoice isn't stated, and whether its printed total may be taken for all that. */
interface PrintedTotal {
  requiresUnspecifiedVAT: boolean
  confirmPrintedTotal: boolean
  printedTotalPence: Pence | null
}

export function printedTotal(preview: DocumentPreview | undefined, company: Company): PrintedTotal {
  const requiresUnspecifiedVAT = preview !== undefined && vatMissingFromTotals(preview.fields)
  return {
    requiresUnspecifiedVAT,
    confirmPrintedTotal: requiresUnspecifiedVAT && canConfirmUnspecifiedVAT(preview) && invoiceDirection(preview, company) === 'sales',
    printedTotalPence: requiresUnspecifiedVAT ? preview.fields.totalPence.value : null,
  }
}

interface Chosen extends PrintedTotal {
  id: string
  name: string
  sha256: string
  /** Gone once they are saved. */
  bytes: Uint8Array | undefined
  /** The old invoice that has it now. */
  recordId: string | undefined
  /** Tells the check of a folder that its file is saved. Only an original that was found by one has this. */
  onSaved: (() => void) | undefined
}

/** There is one place for one PDF. Every lock empties it, so that it never gets into another business or to another user. */
export function chosenOriginal(main: Main) {
  let chosen: Chosen | undefined

  function clear() {
    chosen?.bytes?.fill(0)
    chosen = undefined
  }
  main.onLock(clear)

  const handle = ({ id, name, requiresUnspecifiedVAT, printedTotalPence }: Chosen): ChosenOriginal => ({
    id,
    name,
    ...(requiresUnspecifiedVAT && { requiresUnspecifiedVAT, printedTotalPence }),
  })

  return {
    clear,

    /** The same file chosen again is the same original; it may have got another name. */
    again(path: string, bytes: Uint8Array): ChosenOriginal | undefined {
      if (!chosen || chosen.sha256 !== hash('sha256', bytes)) return undefined
      if (chosen.bytes) chosen.name = originalName(path)
      return handle(chosen)
    },

    /** Takes the bytes for itself. */
    hold(path: string, bytes: Uint8Array, preview: DocumentPreview | undefined, onSaved?: () => void): ChosenOriginal {
      clear()
      const held = { id: id(), name: originalName(path), sha256: hash('sha256', bytes), bytes, recordId: undefined, onSaved }
      chosen = { ...held, ...printedTotal(preview, main.records.company) }
      return handle(chosen)
    },

    isFromFolder: (originalId: unknown): boolean => chosen?.id === originalId && chosen?.onSaved !== undefined,

    /** Its bytes, while it isn't saved. */
    find(originalId: unknown): { name: string; bytes: Uint8Array } | undefined {
      return chosen?.bytes && chosen.id === originalId ? { name: chosen.name, bytes: chosen.bytes } : undefined
    },

    /** What an old invoice gets as its original, once nothing speaks against it. */
    attach(records: WithRegister, originalId: string, { invoice, acceptUnspecifiedVAT }: AttachTo) {
      if (!chosen || chosen.id !== originalId) throw refusal('Choose the original PDF again in the current company.')
      const { name, sha256, bytes, recordId, ...proof } = chosen
      const { clientId, number, originalAmount } = invoice
      const [holder, ...others] = (records.historicalReceivables ?? []).filter(({ original }) => original?.sha256 === sha256)
      if (recordId !== undefined && holder?.id !== recordId) throw refusal('Choose the original PDF again.')
      if (holder) {
        const isSame =
          others.length === 0 &&
          typeof clientId === 'string' &&
          typeof number === 'string' &&
          invoiceKey({ clientId, number: number.trim() }) === invoiceKey(holder)
        if (!isSame) throw codedRefusal('HISTORICAL_PDF_ALREADY_USED')
      }
      const isAccepted = acceptUnspecifiedVAT === true && proof.confirmPrintedTotal && pence(originalAmount) === proof.printedTotalPence
      if (proof.requiresUnspecifiedVAT && !isAccepted) {
        throw refusal('Confirm the exact printed total with VAT not stated before saving this old invoice.')
      }
      const original = holder?.original ?? (bytes && stored(name, bytes, sha256))
      if (!original) throw refusal('Choose the original PDF again.')
      return { original, vatNotStated: proof.requiresUnspecifiedVAT }
    },

    /** An invoice that was taken back has no original to come back to. */
    forget({ historicalReceivables = [] }: WithRegister) {
      const recordId = chosen?.recordId
      if (recordId !== undefined && !historicalReceivables.some(({ id }) => id === recordId)) clear()
    },

    /** It stands in the records now. */
    saved(originalId: string, recordId: string) {
      if (chosen?.id !== originalId) return
      chosen.bytes?.fill(0)
      chosen = { ...chosen, bytes: undefined, recordId }
      chosen.onSaved?.()
    },
  }
}

export type OriginalHolder = ReturnType<typeof chosenOriginal>

interface AttachTo {
  invoice: Readonly<Record<string, unknown>>
  acceptUnspecifiedVAT: unknown
}

const stored = (name: string, bytes: Uint8Array, sha256: string): NonNullable<OldInvoice['original']> => ({
  name,
  type: 'application/pdf',
  data: Buffer.from(bytes).toString('base64'),
  size: bytes.length,
  sha256,
})
