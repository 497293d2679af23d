import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { fakeHost } from '../host/fake.ts'
import { type FakeMain, fakeMain } from '../main/fake.ts'
import { first, invoice, sender } from '../main/mail-sample.fake.ts'
import { setClock } from '../shared/business-date.ts'
import type { BusinessProfile } from '../shared/installation.ts'
import type { BusinessRecords, EmailMessage } from '../shared/records.ts'
import { createDelivery } from './delivery.ts'
import { emailHandlers } from './operations.ts'
import type { Letter, Submission } from './submission.ts'

const DAY = 86_400_000

/** Chance that a seed repeats. */
function choices(seed: number) {
  let last = seed
  const random = (below: number) => {
    last = (last * 48_271) % 2_147_483_647
    return Math.floor((last / 2_147_483_647) * below)
  }
  return { random, pick: <T>(list: readonly T[]): T => first(list.slice(random(list.length))) }
}
type Choices = ReturnType<typeof choices>

const OUTCOMES: readonly [isTaken: boolean, Submission][] = [
  [true, { status: 'accepted', providerMessageId: null }],
  [true, { status: 'uncertain', error: null }],
  [false, { status: 'uncertain', error: null }],
  [false, { status: 'failed', error: { code: 'REJECTED', command: 'DATA', responseCode: 550 } }],
]

/** What clients got, by the id of the message. The provider doesn't always say so. */
function provider({ pick }: Choices) {
  const letters: string[] = []
  const submit = async (_: unknown, { message }: Letter): Promise<Submission> => {
    const [, id = ''] = /^Message-ID: (\S+)/im.exec(Buffer.from(message).toString()) ?? []
    const [isTaken, outcome] = pick(OUTCOMES)
    if (isTaken) letters.push(id)
    return outcome
  }
  return { letters, submit }
}

/** A computer on which anything happens to a business that sends its invoices. */
async function life(seed: number) {
  const chance = choices(seed)
  const { random, pick } = chance
  const { letters, submit } = provider(chance)
  let time = Date.parse('2026-11-20T12:00:00Z')
  /** Days by which the computer's clock is wrong. */
  let wrong = 0
  const records = sender()
  const ids = [invoice(records).id, invoice(records).id]
  setClock(() => time + wrong * DAY)
  let profile: BusinessProfile = { id: 'legacy', label: 'Hill', status: 'active' }
  let main: FakeMain
  let handlers: ReturnType<typeof emailHandlers>

  async function start(records: BusinessRecords) {
    profile = structuredClone(profile)
    main = fakeMain({ records, profile })
    const host = fakeHost()
    handlers = emailHandlers(main, host, createDelivery(main, host, submit))
    await main.open()
  }
  const sent = async () => {
    while (!main.idle()) await nextTurn()
  }
  const act = (input: Parameters<(typeof handlers)['email-queue-action']>[0]) => main.call(handlers, 'email-queue-action', input)
  const some = (status: EmailMessage['status']) => main.records.email.messages.find(message => message.status === status)

  let approved = 0
  const older = [records]
  const user: (() => unknown)[] = [
    async () => {
      const input = { ids: random(2) ? ids : ids.slice(1), kind: random(3) ? 'document' : 'reminder' } as const
      const { hash, items } = await main.call(handlers, 'email-queue-preview', input)
      await main.call(handlers, 'email-queue-confirm', { ...input, hash, confirm: true })
      approved += items.length
    },
    async () => {
      await act({ action: 'resume' })
      await main.tick()
      if (random(3)) await sent()
    },
    () => act({ action: 'retry', id: some('failed')?.id ?? '' }),
    async () => {
      // Whoever asks the provider learns the truth.
      const { id = '', messageId } = some('uncertain') ?? {}
      const outcome = letters.some(letter => letter === messageId || letter.includes(id)) ? 'accepted' : 'not-sent'
      await act({ action: 'resolve', id, outcome, confirm: true })
    },
    () => void older.push(main.records),
  ]
  const accidents: (() => unknown)[] = [
    async () => {
      main.lock()
      main.login()
      await main.open()
    },
    // The program dies with what it has just learned.
    async () => {
      const { records } = main
      main.lock()
      await sent()
      await start(records)
    },
    // An older file takes the place of the newest.
    async () => {
      await sent()
      await start(pick(older))
    },
    () => void (wrong = pick([0, 0, -400, 400])),
  ]
  await start(records)
  for (let count = 0; count < 80; count++) {
    time += random(120_000)
    await Promise.try(pick(random(8) ? user : accidents)).catch((error: Error) => assert.ok(!(error instanceof TypeError), error))
  }
  await sent()
  return { letters, approved }
}

test('whatever happens to the computer, its clock and its files, nobody gets a letter twice', async () => {
  let all = 0
  for (let seed = 1; seed <= 60; seed++) {
    const { letters, approved } = await life(seed * 7919)
    assert.equal(new Set(letters).size, letters.length, `seed ${seed}`)
    assert.ok(letters.length <= approved, `seed ${seed}`)
    all += letters.length
  }
  assert.ok(all > 100, `letters do go out: ${all}`)
})
