// Adds receipts to a business, or moves them into a store, for tests that stop it in the middle. Tells each receipt that is saved.

import { cpSync, rmSync, writeFileSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import type { Main } from '../contract.ts'
import type { Drive } from '../travel/drive.ts'
import { SIZE } from '../vault/blocks.ts'
import { addReceipt, numbered } from './receipts.fake.ts'
import { saver } from './saver.fake.ts'
import { moveOriginals } from './saving/move-originals.ts'
import { left } from './originals-left.fake.ts'

// As in a business with years of records, which lie in many blocks, here and in their copies.
Object.assign(SIZE, { full: 1000, list: 3 })

export function receiptSaver(folder: string, key: Buffer, drive?: Drive) {
  const { state, save } = saver(folder, key, drive)
  const add = async () => {
    const { expenses } = await save(records => addReceipt(records, numbered(records.expenses.length)))
    return expenses.length
  }
  const move = () => state.writes.run(() => moveOriginals({ exportSession: () => () => {} } as unknown as Main, state))
  return { state, save, add, move }
}

/** Saves on a small drive until it is full, then makes some room and goes on. */
async function fill(template: string, drive: string, key: Buffer) {
  const folder = join(drive, 'business')
  cpSync(template, folder, { recursive: true })
  const filler = join(drive, 'filler')
  writeFileSync(filler, Buffer.alloc(3_000_000))
  const { state, add } = receiptSaver(folder, key)
  let saved = state.session?.db.expenses.length ?? 0
  const refusals: string[] = []
  for (let tries = 0; tries < 60 && refusals.length < 5; tries++) {
    try {
      saved = await add()
    } catch (error) {
      refusals.push((error as Error).message)
      if (refusals.length === 3) rmSync(filler)
    }
  }
  return { saved, refusals, left: left(folder, key) }
}

if (import.meta.main) {
  const [work = '', folder = '', key = '', drive = ''] = process.argv.slice(2)
  const secret = Buffer.from(key, 'hex')
  if (work === 'fill') writeSync(1, JSON.stringify(await fill(folder, drive, secret)))
  else {
    const { add, move } = receiptSaver(folder, secret)
    writeSync(1, 'ready\n')
    if (work === 'move') await move()
    for (;;) writeSync(1, `${await add()}\n`)
  }
}
