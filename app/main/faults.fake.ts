// A computer that fails in the middle of its work, for tests.

import fs from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'

const CHANGING = [
  'writeFileSync',
  'copyFileSync',
  'linkSync',
  'renameSync',
  'rmSync',
  'rmdirSync',
  'mkdirSync',
  'chmodSync',
  'fsyncSync',
] as const

export const unbroken = { ...fs }

/** Long series of steps are tried in leaps, from a random one on: all of them with `STEPS=all`. */
export const LEAP = process.env['STEPS'] === 'all' ? 1 : 4

/** One step of a save: what is done, to what, and the doing of it. */
export type Step = (name: (typeof CHANGING)[number], args: unknown[], act: () => unknown) => unknown

/** Runs work whose steps on the disk go through `step`, each with its number. Answers how many there were. */
export async function stepwise(step: (number: number) => Step, work: () => unknown): Promise<number> {
  let steps = 0
  for (const name of CHANGING) {
    const act = unbroken[name] as (...args: unknown[]) => unknown
    fs[name] = ((...args: unknown[]) => step(steps++)(name, args, () => act(...args))) as never
  }
  syncBuiltinESMExports()
  try {
    await work()
  } catch {
    // The user hears of it. What counts is what is left.
  } finally {
    for (const name of CHANGING) fs[name] = unbroken[name] as never
    syncBuiltinESMExports()
  }
  return steps
}

/** Knows which files no flush has reached yet. After a power cut they are there, and empty. */
function drive() {
  const unflushed = new Map<number, number>()
  const reached = (file: string | number) => {
    const { ino } = typeof file === 'number' ? fs.fstatSync(file) : fs.statSync(file)
    const handle = unflushed.get(ino)
    if (handle !== undefined) fs.closeSync(handle)
    unflushed.delete(ino)
    return ino
  }
  return {
    did(name: string, [first, second, options]: unknown[]) {
      if (name === 'fsyncSync') reached(first as number)
      if (name !== 'writeFileSync' && name !== 'copyFileSync') return
      const file = String(name === 'copyFileSync' ? second : first)
      const inode = reached(file)
      if (!(options as { flush?: boolean } | undefined)?.flush) unflushed.set(inode, fs.openSync(file, 'r+'))
    },
    end(isPowerCut: boolean) {
      for (const handle of unflushed.values()) {
        if (isPowerCut) fs.ftruncateSync(handle)
        fs.closeSync(handle)
      }
    },
  }
}

/**
 * Runs work while the computer fails at one step of it: the power goes there, or it has no room for a single file. Of what is written
 * at that moment, a part is on the disk, and nothing of what was never flushed. Answers whether the work came that far.
 */
export async function failing(fault: number, dies: boolean, work: () => unknown): Promise<boolean> {
  const { did, end } = drive()
  const step =
    (number: number): Step =>
    (name, args, act) => {
      if (number < fault || (number > fault && !dies)) {
        const result = act()
        did(name, args)
        return result
      }
      const [first, second] = args
      if (number === fault && name === 'writeFileSync')
        unbroken.writeFileSync(String(first), Buffer.from(second as Buffer).subarray(0, 999))
      if (number === fault && name === 'copyFileSync') unbroken.writeFileSync(String(second), 'a part')
      throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC', syscall: 'write' })
    }
  const steps = await stepwise(step, work)
  end(dies && steps > fault)
  return steps > fault
}
