import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import type { Responder, SchemeResponse } from '../../host/host.ts'

// What the program's own addresses answer: the page's files, the dialog's, and one customer document at a time.

export interface PageFiles {
  /** The built page, and the names in it that may be asked for. */
  folder: string
  names: readonly string[]
  /** A file of the PDF library under `pdf-assets/`, or nothing. */
  asset(path: string): { file: string; type: string } | undefined
  dialog: Responder
  /** No business is open, or its user may not see documents. */
  locked(): boolean
  /** The page of one document of the open business. */
  document(id: string): string | undefined
}

const TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html;charset=utf-8',
  '.css': 'text/css;charset=utf-8',
  '.js': 'text/javascript;charset=utf-8',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
}

const notFound: SchemeResponse = { status: 404, body: 'Not found' }

const found = (body: string | Uint8Array, type: string): SchemeResponse => ({
  status: 200,
  headers: { 'content-type': type, 'x-content-type-options': 'nosniff' },
  body,
})

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

export function respond({ folder, names, asset, dialog, locked, document }: PageFiles): Responder {
  const allowed = new Set(names)

  async function page(path: string) {
    const library = path.startsWith('pdf-assets/') ? asset(path) : undefined
    if (library) return found(await readFile(library.file), library.type)
    const name = path || 'index.html'
    return allowed.has(name) ? found(await readFile(join(folder, name)), TYPES[extname(name)] ?? 'application/octet-stream') : notFound
  }

  function customerDocument(path: string) {
    if (locked()) return { status: 403, body: 'Locked' }
    const html = document(decoded(path))
    return html === undefined ? notFound : found(html, 'text/html;charset=utf-8')
  }

  return request => {
    const [, host, path = ''] = /^fernlight:\/\/([^/?#]*)\/?([^?#]*)/.exec(request.address) ?? []
    if (host === 'app') return page(path)
    if (host === 'dialog') return dialog(request)
    if (host === 'document') return customerDocument(path)
    return notFound
  }
}
