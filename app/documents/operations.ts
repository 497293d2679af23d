import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { printer } from '../exports/printing.ts'
import { openInstructions } from '../online.ts'
import { fields } from '../records/helpers.ts'
import { invoiceGuidance } from '../shared/guidance.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { archiveHandlers } from './archive.ts'
import { correctionHandlers } from './corrections.ts'
import { invoiceHTML } from './customer-document.ts'
import { invoiceCsvHandlers } from './invoice-csv.ts'
import { address, getDoc, savePdf } from './pdf.ts'
import { stylePreview } from './style-preview.ts'

/** What users take out of the program for their customers, and what helps them to get it right. */
export function documentHandlers(main: Main, host: Host) {
  const print = printer(main, host)

  return {
    ...archiveHandlers(main, host),
    ...correctionHandlers(main, host),
    ...invoiceCsvHandlers(main),

    'document-preview': id => invoiceHTML(getDoc(main, id)),

    'document-pdf-save': id => savePdf(main, host, getDoc(main, id)),

    async 'document-print'(id) {
      const document = getDoc(main, id)
      const result = await print(address(main, document.id))
      if (!result.accepted) throw result.reason ? new Error(result.reason) : refusal('Printing cancelled.')
      const details = { destination: 'Windows print dialog', entityType: 'document', entityId: document.id, format: 'Print' }
      try {
        main.auditTransfer('Printed document', details)
      } catch (cause) {
        throw Object.assign(codedRefusal('PRINT_AUDIT_UNCONFIRMED', 'The print activity entry could not be confirmed.'), { cause })
      }
      return true
    },

    'document-style-preview'(input) {
      main.requireOpen()
      return stylePreview(main.records, fields(input))
    },

    async 'invoice-guidance-open'(topic) {
      main.requireOpen()
      if (topic !== 'general' && topic !== 'vat') throw refusal('Choose a known invoice guide.')
      return await openInstructions(main, host, invoiceGuidance[topic])
    },
  } satisfies Partial<Handlers>
}
