// A computer that fails in the middle of its work, for tests.

import fs from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'

const CHANGING = ['writeFileSync', 'copyFileSync', 'linkSync', 'renameSync', 'rmSync', 'mkdirSync', 'chmodSync', 'fsyncSync'] as const

export const unbroken = { ...fs }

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

/**
 * Runs work while the computer fails at one step of it: `dies` there, or has no room for a single file. Of what is written at
 * that moment, a part is on the disk. Answers whether the work came that far.
 */
export async function failing(fault: number, dies: boolean, work: () => unknown): Promise<boolean> {
  const step =
    (number: number): Step =>
    (name, [first, second], act) => {
      if (number < fault || (number > fault && !dies)) return act()
      if (number === fault && name === 'writeFileSync')
        unbroken.writeFileSync(String(first), Buffer.from(second as Buffer).subarray(0, 999))
      if (number === fault && name === 'copyFileSync') unbroken.writeFileSync(String(second), 'a part')
      throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' })
    }
  return (await stepwise(step, work)) > fault
}
