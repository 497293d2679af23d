import manifest from '../../package.json' with { type: 'json' }
import type { Join, Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { openInstructions } from '../online.ts'
import { supportAddress, website } from '../shared/product.ts'
import { refusal } from '../shared/refusal.ts'
import { KNOWN } from '../shared/tax-year.ts'
import { at } from '../tax/tax-rules.ts'

export const join: Join = (main, host) => ({
  async 'product-site-open'(...given: unknown[]) {
    main.requireOpen()
    if (given.some(argument => argument !== undefined)) throw refusal('Website destination is fixed.')
    return await openInstructions(main, host, website)
  },

  async 'support-draft-open'() {
    const subject = 'ZRN Pane — problem report'
    await host.openAddress(
      `mailto:${supportAddress}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(problemReport(host))}`,
    )
    return true
  },

  async 'diagnostics-export'() {
    main.requireOpen()
    const report = JSON.stringify(diagnostics(main, host), null, 2)
    const { canceled, filePath } = await main.saveFile({
      defaultPath: 'ZRNPane-diagnostics.json',
      filters: [{ name: 'JSON', extensions: ['json'] }],
    })
    if (canceled || !filePath) return false
    await main.exportFile(filePath, report)
    return true
  },
})

const problemReport = ({ platform, versions }: Host) =>
  [
    `ZRN Pane ${manifest.version}`,
    `Operating system: ${platform} ${versions.system}`,
    '',
    'Steps to reproduce:',
    '',
    'Expected result:',
    '',
    'Actual result:',
    '',
    'Please remove personal data from any screenshot before attaching it.',
  ].join('\n')

/** What helps to find a fault and tells nothing of the business: no names, no amounts, no paths. */
function diagnostics({ records }: Main, { platform, versions }: Host) {
  const { offline, background } = records.preferences
  return {
    product: 'ZRN Pane',
    version: manifest.version,
    platform,
    osRelease: versions.system,
    hostVersion: versions.host,
    runtimeVersion: versions.runtime,
    schemaRevision: records.schemaRevision,
    taxRulesYear: at(KNOWN.to).year,
    offline,
    background,
    includesBusinessData: false,
  }
}
