import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { Main } from '../contract.ts'
import type { AppWindow, Host } from '../host/host.ts'
import { fields } from '../records/helpers.ts'
import { detect } from '../shared/document-mime.ts'
import { html, source } from '../shared/markup.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { Attachment } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import type { Text } from '../shared/texts/index.ts'
import * as evidence from './evidence.ts'
import { fromWindow } from '../pdf/preview.ts'
import type { PendingReceipt, ReceiptTray } from './pending-receipt.ts'

export const base64 = (file: Uint8Array) => Buffer.from(file).toString('base64')

/** An original that was chosen, until its expense is saved. */
function pendingReceipt(main: Main, attachment: Attachment, digest: string): PendingReceipt {
  return {
    attachment,
    check: (records, input) => evidence.requireUnusedReceipt(records, digest, input['id']),
    keep(records, expense) {
      const { document } = evidence.add(records, { kind: 'receipt', date: expense.date }, attachment, main.user)
      expense.sourceDocumentId = document.id
    },
    saved() {},
  }
}

/** What the program offers as a file name for an original, whatever it was called where it came from. */
export const fileName = ({ name, type }: Pick<Attachment, 'name' | 'type'>) =>
  `${name.replace(/\.[^.]*$/, '').replace(/[<>:"/\\|?*\p{Cc}]/gu, '_') || 'document'}.${evidence.extension(type)}`

/** Lets the user choose an original and reads it; nothing when they cancel. */
export async function chooseOriginal(main: Main, kind: string, tooLarge: Text): Promise<(Attachment & { data: string }) | undefined> {
  const { canceled, filePaths } = await main.openFile({ filters: [{ name: kind, extensions: ['pdf', 'png', 'jpg', 'jpeg', 'webp'] }] })
  const [path] = filePaths
  if (canceled || !path) return undefined
  // A film chosen by mistake isn't read first.
  const file = (await stat(path)).size > LIMITS.receipt ? undefined : await readFile(path)
  if (!file || file.length > LIMITS.receipt) throw refusal(tooLarge)
  return { name: basename(path).slice(0, 200), type: detect(file), data: base64(file) }
}

/** A page of an original as a picture, for whoever may still read that original once it is drawn. */
export async function pageImage(main: Main, read: () => Attachment, otherwise: Text, page: unknown = 1) {
  const original = read()
  const unchanged = main.session('Session changed. Reopen the preview.')
  if (original.type !== 'application/pdf') throw refusal(otherwise)
  const image = await fromWindow(main.window, evidence.bytes(original), page)
  unchanged()
  return { ...image, name: read().name }
}

const viewer = (name: string, images: readonly string[]) => html`<!doctype html><title>${name}</title>
  <style>body { margin: 0; background: #555 } img { display: block; max-width: 100%; margin: 0 auto 8px; background: #fff }</style>
  ${images.map(image => html`<img src="${image}" alt="${name}">`)}`

/** Pages of a PDF that are shown in a window of their own. Whoever needs more saves the original. */
const MOST_SHOWN = 20

/** The receipts of expenses: choosing, looking at and saving them. */
export function receiptHandlers(main: Main, host: Host, receipts: ReceiptTray) {
  const windows = new Set<AppWindow>()
  main.onLock(() => windows.forEach(window => window.destroy()))

  const read = (id: unknown) => {
    main.requireOpen()
    return evidence.receipt(main.records, id, main.user, receipts.pending?.attachment)
  }

  /** The pages of an original as addresses of pictures. */
  async function pictures(attachment: Attachment): Promise<string[]> {
    const file = evidence.bytes(attachment)
    if (attachment.type !== 'application/pdf') return [`data:${attachment.type};base64,${base64(file)}`]
    const drawn: string[] = []
    let pages = 1
    for (let page = 1; page <= Math.min(pages, MOST_SHOWN); page++) {
      const image = await fromWindow(main.window, file, page)
      drawn.push(`data:${image.type};base64,${image.data}`)
      pages = image.pages
    }
    return drawn
  }

  return {
    async 'receipt-choose'() {
      main.requireWrite()
      const attachment = await chooseOriginal(main, 'Receipt image or PDF', 'Receipt must be under 10 MB.')
      if (!attachment) return null
      main.requireWrite()
      const { name, type, data } = attachment
      receipts.pending = pendingReceipt(main, attachment, evidence.sha256(evidence.bytes(attachment)))
      return { attachmentName: name, preview: type === 'application/pdf' ? null : `data:${type};base64,${data}` }
    },

    'receipt-pending-clear'() {
      receipts.pending = undefined
      return true
    },

    'receipt-content'(id) {
      const attachment = read(id)
      return { type: attachment.type, data: base64(evidence.bytes(attachment)), name: attachment.name }
    },

    'receipt-page-image'(input) {
      const { id, page } = fields(input)
      return pageImage(main, () => read(id), 'Choose a PDF receipt.', page)
    },

    async 'receipt-preview-window'(id) {
      const attachment = id ? read(id) : undefined
      if (!attachment) throw refusal('No receipt attached.')
      const unchanged = main.session('Session changed. Reopen the preview.')
      const images = await pictures(attachment)
      unchanged()
      read(id)
      const title = `Receipt preview - ${attachment.name}`
      const window = host.window({ kind: 'preview', title, fixedTitle: true, bounds: { width: 850, height: 800 } })
      windows.add(window)
      window.on('closed', () => windows.delete(window))
      try {
        await window.load({ html: source(viewer(attachment.name, images)) })
        unchanged()
      } catch (error) {
        window.destroy()
        throw error
      }
      return true as const
    },

    async 'receipt-original-export'(id) {
      const attachment = id ? read(id) : undefined
      if (!attachment) throw refusal('No receipt attached.')
      const unchanged = main.session('Session changed. Choose Export again.')
      const { canceled, filePath } = await main.saveFile({ defaultPath: fileName(attachment) })
      if (canceled || !filePath) return false
      unchanged()
      await main.exportFile(filePath, evidence.bytes(read(id)), { entityType: 'expense', format: evidence.extension(attachment.type) })
      return true
    },
  } satisfies Partial<Handlers>
}
