// How many old invoices a folder check takes in a second, beside reading and hashing the same files. By itself it takes their number:
// `npx node tools/bench-folder.ts 10000`.
import { mkdtempSync, readdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { business } from '../app/main/sample.fake.ts'
import { hash } from '../app/old-invoices/scan/files.ts'
import { start } from '../app/old-invoices/scan/folder-scan.ts'
import { invoice } from '../app/old-invoices/scan/invoice.fake.ts'
import { inspectSales } from '../app/old-invoices/scan/sales-review.ts'

export async function benchFolder(files = 3000) {
  const top = realpathSync(mkdtempSync(join(tmpdir(), 'folder-')))
  const vault = `${top}.business`
  try {
    for (let i = 0; i < files; i++) {
      const printed = {
        Seller: 'Hill Plumbing Ltd',
        'Invoice number': `${i}`,
        Customer: `Client ${i % 600}`,
        'Customer address': `${i % 600} High Street, Leeds, LS1 1AA`,
      }
      writeFileSync(join(top, `${i}.pdf`), invoice(printed))
    }
    const rate = async (what: string, work: () => unknown) => {
      const begin = performance.now()
      await work()
      console.log(`${what.padEnd(24)} ${((files * 1000) / (performance.now() - begin)).toFixed(0)} files a second`)
    }
    const scanned = async () => {
      const options = { check: () => undefined, vault, vaultKey: Buffer.alloc(32), actor: 'owner', saved: new Set<string>() }
      const scan = start(top, options)
      await scan.finished
      return scan
    }
    await rate('Read and hashed', () => readdirSync(top).map(name => hash(readFileSync(join(top, name)))))
    await rate('Folder checked', async () => (await scanned()).close())
    await rate('Checked again', async () => (await scanned()).close())
    const scan = await scanned()
    await rate('Matched with customers', () => inspectSales(business(), scan, { mayAddClients: true }))
    await scan.close()
  } finally {
    rmSync(top, { recursive: true })
    for (const name of readdirSync(tmpdir())) if (join(tmpdir(), name).startsWith(vault)) rmSync(join(tmpdir(), name))
  }
}

if (import.meta.main) await benchFolder(Number(process.argv[2]) || undefined)
