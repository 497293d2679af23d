import { spawn } from 'node:child_process'
import { setTimeout } from 'node:timers/promises'

/** How often each of several programs is killed. `KILLS=50 npm test -- file` looks longer. */
export const KILLS = Number(process.env['KILLS']) || 3

/**
 * Runs Node.js for so many milliseconds after its first word and then `moment`, and ends it as a power cut would. Answers the last number
 * that it told.
 */
export async function killed(args: readonly string[], after: number, moment = async () => {}): Promise<number> {
  const child = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] })
  const ended = new Promise(resolve => child.once('close', resolve))
  let printed = ''
  child.stdout.on('data', data => (printed += data))
  await new Promise(resolve => child.stdout.once('data', resolve))
  await moment()
  await setTimeout(after)
  child.kill('SIGKILL')
  await ended
  return Number(printed.trim().split('\n').at(-1)) || 0
}
