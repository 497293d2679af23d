import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Responder } from '../host/host.ts'
import { fonts } from '../ui/scripts.ts'

/** All that the dialog page may load: complete addresses, as the browser sends them. */
const FILES = new Map<string, readonly [name: string, type: string]>([
  ...fonts.map((name): [string, [string, string]] => [`fernlight://dialog/${name}`, [name, 'font/woff2']]),
  ['fernlight://dialog/index.html', ['index.html', 'text/html;charset=utf-8']],
  ['fernlight://dialog/style.css', ['style.css', 'text/css;charset=utf-8']],
  ['fernlight://dialog/dialog.js', ['dialog.js', 'text/javascript;charset=utf-8']],
])

/** Answers requests for the dialog page from the folder that it was built to. */
export const respond =
  (folder: string): Responder =>
  async ({ address, method }) => {
    const [name, type] = FILES.get(address) ?? []
    if (!name || !type) return { status: 404, body: 'Not found' }
    if (method !== 'GET') return { status: 405, headers: { allow: 'GET' }, body: 'Method not allowed' }
    try {
      const body = await readFile(join(folder, name))
      return { status: 200, headers: { 'content-type': type, 'x-content-type-options': 'nosniff' }, body }
    } catch {
      return { status: 500, body: 'DIALOG_LOAD_FAILED' }
    }
  }
