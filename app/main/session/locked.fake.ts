// A program of its own that opens a business, works in it and locks it again, so that a test can look into its memory.
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { program } from '../program.fake.ts'

const [, , folder = '', kind] = process.argv
const { ask, choose, open, lock } = await program({ after() {} }, { folder, keepsOriginals: kind === 'store' })
const { data } = await open()
const isFirst = data.clients.length === 0
for (let i = 0; i < 10; i++) await ask('record-change', 'client', { name: `Zq7Canary ${data.clients.length + i}` })
choose('save', join(folder, '..', `copy-${process.pid}.flvault`))
await ask('backup-save')
await lock()
if (isFirst) process.exit()
await wait(1000)
process.stdout.write('locked')
setInterval(() => {}, 60_000)
