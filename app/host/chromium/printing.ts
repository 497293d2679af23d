import { execFile, spawn } from 'node:child_process'
import { promisify } from 'node:util'
import type { Text } from '../../shared/texts/index.ts'
import type { Dialogs, PrintResult } from '../host.ts'

const NO_PRINTER: Text = 'No printer is set up on this computer.'
const NOT_ON_WINDOWS: Text = 'ZRN Pane cannot print on Windows. Save a PDF and print that.'
const CHOOSE: Text = 'Choose a printer'

/** How this computer prints. */
interface Printing {
  printers(): Promise<string[]>
  print(printer: string, pdf: Uint8Array): Promise<PrintResult>
}

/** What Linux prints with. */
const cups: Printing = {
  async printers() {
    const { stdout } = await promisify(execFile)('lpstat', ['-e'], { timeout: 10_000 }).catch(() => ({ stdout: '' }))
    return stdout.split('\n').filter(Boolean)
  },
  print(printer, pdf) {
    const { promise, resolve } = Promise.withResolvers<PrintResult>()
    const child = spawn('lp', ['-d', printer, '-t', 'ZRN Pane'], { stdio: ['pipe', 'ignore', 'pipe'] })
    let said = ''
    child.stderr.on('data', data => {
      said += data
    })
    child.on('error', () => resolve({ accepted: false, reason: NO_PRINTER }))
    child.on('close', status => resolve(status === 0 ? { accepted: true } : { accepted: false, reason: said.trim() }))
    child.stdin.on('error', () => {}).end(pdf)
    return promise
  },
}

/** Lets the user choose a printer and gives it the pages. */
export async function printPdf(
  pdf: Uint8Array,
  { showMessageBox }: Pick<Dialogs, 'showMessageBox'>,
  isWanted: () => boolean = () => true,
  printing = process.platform === 'win32' ? undefined : cups,
): Promise<PrintResult> {
  if (!printing) return { accepted: false, reason: NOT_ON_WINDOWS }
  const names = await printing.printers()
  if (!names.length) return { accepted: false, reason: NO_PRINTER }
  const buttons = [...names, 'Cancel']
  const { response } = await showMessageBox(undefined, {
    type: 'question',
    message: CHOOSE,
    buttons,
    defaultId: 0,
    cancelId: names.length,
  })
  const printer = names[response]
  return printer === undefined || !isWanted() ? { accepted: false, reason: '' } : printing.print(printer, pdf)
}
