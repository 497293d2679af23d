import { refusal } from '../shared/refusal.ts'

// Work for the test of threads.

export const double = (bytes: Uint8Array, tell: (value: unknown) => void) => {
  tell('half way')
  return bytes.map(byte => byte * 2)
}

export function refuse(): never {
  throw refusal('The file has a malformed quote on line {line}.', { line: 7 })
}

export function endless(): never {
  for (;;);
}

export function greedy(): never {
  const all: unknown[] = []
  for (;;) all.push(Array.from({ length: 100_000 }, String))
}

export function unpacking(): never {
  const all: Uint8Array[] = []
  for (;;) all.push(new Uint8Array(1_000_000).fill(1))
}
