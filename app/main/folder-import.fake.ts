// Takes over a folder of old invoices, for a test that kills it at any moment. Tells how many stand in the records.
import { writeSync } from 'node:fs'
import { setTimeout } from 'node:timers/promises'
import { program } from './program.fake.ts'

export const SELLER = 'Hill Plumbing Ltd'

async function importFolder(folder: string, paper: string, tell: (saved: number) => void): Promise<void> {
  const { ask, choose, open, save, state } = await program({ after: () => undefined }, { folder })
  await open()
  await save(({ company }) => void (company.name = SELLER))
  const businessId = state.meta.activeBusinessId
  const saved = () => state.session?.db.historicalReceivables?.length ?? 0
  tell(saved())
  choose('open', paper)
  await ask('folder-scan-start', { businessId, choose: true, watch: false })
  while ((await ask('folder-scan-status', { businessId }))?.status === 'scanning') await setTimeout(10)
  for (;;) {
    const { rows } = await ask('folder-batch', { businessId })
    if (rows.length === 0) break
    const items = rows.slice(0, 5).map(({ id, digest, values }) => {
      return { id, digest, kind: 'invoice' as const, values: { ...values, openingAmount: '' } }
    })
    await ask('folder-save', { businessId, confirm: true, items })
    tell(saved())
  }
  await ask('session-lock')
}

if (import.meta.main) {
  const [folder = '', paper = ''] = process.argv.slice(2)
  await importFolder(folder, paper, saved => void writeSync(1, `${saved}\n`))
  process.exit()
}
