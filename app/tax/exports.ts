// What leaves the program for the accountant, for paper and for a spreadsheet.
import manifest from '../../package.json' with { type: 'json' }
import type { Main } from '../contract.ts'
import { saveArchive } from '../exports/archive.ts'
import { printer } from '../exports/printing.ts'
import type { Entries } from '../exports/zip.ts'
import { type Host, inHiddenWindow } from '../host/host.ts'
import { openInstructions } from '../online.ts'
import { fields, oneOf } from '../records/helpers.ts'
import { CHARTS } from '../shared/charts.ts'
import { soleGuidance } from '../shared/guidance.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import type { Text } from '../shared/texts/index.ts'
import { csv } from '../tables/csv.ts'
import { pack, type PackFiles, type PackInput } from './accountant-pack.ts'
import { chart } from './chart-data.ts'
import { chartPage } from './chart-report.ts'
import { comparison, comparisonPage } from './comparison.ts'
import { YEARS } from '../shared/tax-year.ts'
import { nameInFiles } from '../vault/profiles.ts'
import { workingPaper } from './working-paper.ts'

/** Whose memory the archive's thread may take. */
const asBytes = (files: PackFiles): Entries =>
  Object.fromEntries(Object.entries(files).map(([name, file]) => [name, typeof file === 'string' ? Buffer.from(file) : file]))

export function exportHandlers(main: Main, host: Host) {
  /** Asks where a page goes as a PDF, and brings it there. */
  async function savePdf(html: string, name: string, filter?: string): Promise<boolean> {
    const unchanged = main.session()
    const filters = filter ? [{ name: filter, extensions: ['pdf'] }] : undefined
    const { canceled, filePath } = await main.saveFile({ defaultPath: `${name}.pdf`, ...(filters && { filters }) })
    if (canceled || !filePath) return false
    const pdf = await inHiddenWindow(host, { html }, window => window.pdf({ ownPageSize: true }))
    unchanged()
    await main.exportFile(filePath, pdf, { format: 'PDF' })
    return true
  }

  const toPrinter = printer(main, host)
  async function print(html: string, cancelled: Text): Promise<true> {
    const result = await toPrinter({ html })
    if (!result.accepted) throw result.reason ? new Error(result.reason) : refusal(cancelled)
    return true
  }

  /** Asks where a pack goes as an archive, and brings it there. */
  async function savePack(wanted: PackInput, name: string, filter: string, unchanged: () => void): Promise<boolean> {
    const files = pack(main.records, wanted, main.user)
    // An accountant gets those of several businesses for the same period.
    const defaultPath = `${name}-${nameInFiles(main.profile)}.zip`
    const { canceled, filePath } = await main.saveFile({ defaultPath, filters: [{ name: filter, extensions: ['zip'] }] })
    if (canceled || !filePath) return false
    unchanged()
    await saveArchive(main, filePath, asBytes(files), { check: unchanged })
    return true
  }

  return {
    async 'accountant-pack-export'(sent) {
      const input = fields(sent)
      const unchanged = main.exportSession()
      if (main.records.tax.country !== 'GB') throw refusal('The VAT working paper is available for UK records only.')
      const { from, to, basis } = input
      const isTicked = (box: string) => input[box] === true
      const wanted = {
        from,
        to,
        basis,
        includePrivate: isTicked('includePrivate'),
        rawAudit: isTicked('rawAudit'),
        receipts: isTicked('receipts'),
      }
      return await savePack(wanted, `ZRNPane-accountant-${String(from)}-${String(to)}`, 'Accountant data pack (unencrypted)', unchanged)
    },

    async 'sole-accountant-export'(sent) {
      main.requireOpen()
      const input = fields(sent)
      if (main.records.tax.businessType !== 'sole' || input['confirm'] !== true) {
        throw refusal('Select a sole-trader business and confirm the readable export.')
      }
      const year = Number(input['year'])
      const rules = YEARS[year]
      if (!rules) throw refusal('Choose a supported tax year.')
      const { from, to } = rules
      const unchanged = main.session('Session changed during archive export. Try again.')
      const wanted = { from, to, includePrivate: input['includePrivate'] === true, rawAudit: false, receipts: input['receipts'] === true }
      return await savePack(wanted, `ZRNPane-Sole-${year}-${year + 1}`, 'Readable accountant pack', unchanged)
    },

    async 'sole-report-export'(sent) {
      main.requireOpen()
      if (main.records.tax.businessType !== 'sole') throw refusal('Choose Sole trader.')
      const year = Number(fields(sent)['year'])
      const page = workingPaper(main.records, year, manifest.version)
      return await savePdf(page, `ZRNPane-Sole-${year}-working-paper`, 'PDF working paper')
    },

    async 'sole-guide-export'(id) {
      main.requireOpen()
      if (id !== 'payments' && id !== 'mtd') throw refusal('Unknown guide.')
      return await openInstructions(main, host, soleGuidance[id])
    },

    async 'chart-export'(sent) {
      main.requireOpen()
      const input = fields(sent)
      const data = chart(main.records, input)
      const { from, to, layout } = input
      // What a page sends as the type also becomes the file's name.
      const metric = oneOf(CHARTS, input['type'], 'profit')
      const html = chartPage(main.records, { from: String(from), to: String(to), layout: String(layout), metric }, data)
      return input['print'] === true ? await print(html, 'Print cancelled') : await savePdf(html, `ZRNPane-${metric}-report`, 'PDF report')
    },

    async 'comparison-export'(sent) {
      main.requireOpen()
      const { format, name, rows } = comparison(main.records, sent)
      if (format === 'print') return await print(comparisonPage(main.records, rows), 'Print cancelled.')
      if (format === 'pdf') return await savePdf(comparisonPage(main.records, rows), name)
      const { canceled, filePath } = await main.saveFile({ defaultPath: `${name}.csv` })
      if (canceled || !filePath) return false
      await main.exportFile(filePath, csv(rows), { format: 'CSV' })
      return true
    },
  } satisfies Partial<Handlers>
}
