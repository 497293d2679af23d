// `SEED=… SECONDS=3600 nice npm test -- app/main/company-months.test.ts` plays one company after another. One that fails prints its steps:
// leave out what isn’t needed, and play the rest again with `STORY=file`. `TRACE=1` prints what comes of each step.

import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { random } from '../vault/random.fake.ts'
import { company } from './company-months.fake.ts'

const { SECONDS, STORY, TRACE } = process.env
const [STEPS, LIMIT] = SECONDS ? [40, Number(SECONDS)] : [8, 0]
let seed = Number(process.env['SEED']) || Math.ceil(Math.random() * 1_000_000_000)

test('for three months of a company nothing is lost, nothing is there twice, and everybody can go on', {
  timeout: 1000 * LIMIT + 280_000,
}, async t => {
  const { begin, again, invent, play, finish } = await company(t)
  await begin()
  const told: Record<string, number> = {}
  const end = STORY ? 0 : performance.now() + 1000 * LIMIT

  async function months() {
    const next = random({ name: t.name, after() {} }, seed)
    const given = STORY && readFileSync(STORY, 'utf8').trim().split('\n')
    const story: string[] = []
    try {
      for (let step = 0; step < (given?.length ?? STEPS); step++) {
        const line = given?.[step] ?? invent(next, STEPS)
        story.push(line)
        const outcome = await play(line)
        told[outcome] = (told[outcome] ?? 0) + 1
        if (TRACE) console.log(`${line} => ${outcome}`)
      }
      await finish()
    } catch (error) {
      assert.fail(`${(error as Error).message}\n${story.join('\n')}\nSEED=${seed}`)
    }
  }

  t.diagnostic(`SEED=${seed}`)
  await months()
  while (performance.now() < end) {
    seed++
    await again()
    await months()
  }
  t.diagnostic(JSON.stringify(told))
})
