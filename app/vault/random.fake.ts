/** Random numbers from 0 to 1 that can be had again: a failing run prints its seed, and `SEED=… npm test -- file` repeats it. */
export function random(
  t: { name: string; after(work: () => void): void; passed?: boolean },
  seed = Number(process.env['SEED']) || Math.ceil(Math.random() * 2_147_483_646),
): () => number {
  t.after(() => t.passed === true || console.log(`${t.name}: SEED=${seed}`))
  let last = seed
  return () => (last = (last * 48_271) % 2_147_483_647) / 2_147_483_647
}
