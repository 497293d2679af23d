import { closeSync, openSync, readFileSync, readSync } from 'node:fs'

const AT_ONCE = 2 ** 24

/** How often a text stands in the memory that a program writes to. */
export function countIn(id: number | undefined, text: string): number {
  const memory = openSync(`/proc/${id}/mem`, 'r')
  const part = Buffer.alloc(AT_ONCE)
  let count = 0
  for (const line of readFileSync(`/proc/${id}/maps`, 'utf8').split('\n')) {
    const [from = 0, to = 0] = (/^([\da-f]+)-([\da-f]+) rw/.exec(line) ?? []).slice(1).map(place => Number.parseInt(place, 16))
    // What is only reserved is never read.
    const parts = to - from < 2 ** 32 ? Math.ceil((to - from) / AT_ONCE) : 0
    for (let n = 0; n < parts; n++) {
      part.fill(0)
      try {
        readSync(memory, part, 0, Math.min(AT_ONCE, to - from - n * AT_ONCE), from + n * AT_ONCE)
      } catch {
        // The system's own.
      }
      for (let i = part.indexOf(text); i >= 0; i = part.indexOf(text, i + 1)) count++
    }
  }
  closeSync(memory)
  return count
}
