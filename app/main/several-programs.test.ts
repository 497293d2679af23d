// Two whole programs work on one company for a while: they save, sync, lose answers, are cut off, go offline and are killed in the middle.
// What somebody has entered is in the company's records afterwards, or in a copy that was kept when he was asked.
// `SEED=… SECONDS=600 npm test -- app/main/several-programs.test.ts` runs it longer.

import assert from 'node:assert/strict'
import { randomUUID } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { accountService } from '../cloud/account-service.fake.ts'
import { CLIENT, identityServer } from '../google/identity-server.fake.ts'
import { GOOGLE, internet } from '../google/network.fake.ts'
import type { TeamAction, TeamReply } from '../shared/cloud.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { random } from '../vault/random.fake.ts'
import { accountService as SERVICE } from './release.ts'
import { Ended, type SeparateProgram, separateProgram } from './separate-program.fake.ts'

const { SECONDS } = process.env
/** What each person does; on a busy computer less. */
const [STEPS, LIMIT] = SECONDS ? [Infinity, Number(SECONDS)] : [30, 15]
/** Whatever else is refused, somebody tries again. */
const WRONG = /FAILED|INTEGRITY|DAMAGED|ROLLBACK|RESPONSE|undefined|not a function/

/** A company of Ann's, with a program for each of these people. */
async function setUp(t: TestContext, people: readonly string[]) {
  const google = identityServer()
  const service = accountService({ live: true })
  service.addCompany('c1', 'Hill Plumbing Ltd', service.account('ann'))
  const { port, certificates } = await internet(
    t,
    (asked, reply, body) => (asked.headers.host === SERVICE ? service : google).answer(asked, reply, body),
    [...GOOGLE, SERVICE],
  )
  const folder = temporaryFolder(t)
  const [trusted, client] = [join(folder, 'internet.pem'), join(folder, 'client.json')]
  writeFileSync(trusted, certificates)
  writeFileSync(client, JSON.stringify({ version: 1, ...CLIENT }))
  const programs = people.map((person, i) => separateProgram({ folder: join(folder, String(i)), port, trusted, client, person }))
  t.after(() => Promise.all(programs.map(one => one.kill())))
  const [first, ...others] = programs as [SeparateProgram, ...SeparateProgram[]]
  await first.do('open')
  await first.do('begin')
  assert.equal((await first.do('sync')).status, 'synced')
  return { service, programs, first, others }
}

test('somebody whom the Owner lets in works on the company until he is sent away', async t => {
  const { first: ann, others } = await setUp(t, ['ann', 'bob'])
  const [bob] = others as [SeparateProgram]
  const team = async <A extends TeamAction>(at: SeparateProgram, action: A, input: object = {}) =>
    (await at.do('ask', 'company-team', { action, input })) as TeamReply<A>
  await bob.do('signIn', 'join')
  const { code } = await team(bob, 'request', { confirm: true, format: 'short-v1' })
  const { email, review } = await team(ann, 'review', { code })
  assert.equal(email, 'bob@gmail.example')
  await team(ann, 'invite', { confirm: true, code, review })
  const { invitations } = await team(bob, 'invitations')
  const { company } = await team(bob, 'accept', { confirm: true, id: invitations[0]?.id })
  await bob.do('ask', 'cloud-company-choose', { company: company.id })
  await bob.do('acceptTerms')
  const addClient = (name: string) => bob.do('ask', 'record-change', 'client', { name })
  await addClient('Bob knows them')
  assert.equal((await bob.do('sync')).status, 'synced')
  await ann.do('sync')
  assert.equal((await ann.do('look')).digest, (await bob.do('look')).digest)

  const { members, revision } = await team(ann, 'members')
  const { accountId } = members.find(({ role }) => role === 'admin')!
  await team(ann, 'remove', { confirm: true, accountId, revision })
  await assert.rejects(team(bob, 'access'))
  await assert.rejects(addClient('Too late'), /access has been revoked/)
})

const timeout = (LIMIT + 90) * 1000
test('whatever happens to programs, lines and answers, no entry is lost without a copy and a word', { timeout }, async t => {
  const next = random(t)
  const below = (most: number) => Math.floor(next() * most)
  const { service, programs, others } = await setUp(t, ['ann', 'ann'])
  await Promise.all(others.map(one => one.do('open')))

  const all: string[] = []
  const count: Record<string, number> = {}
  const note = (what: string) => void (count[what] = (count[what] ?? 0) + 1)

  async function sync(at: SeparateProgram) {
    const { status, error } = await at.do('sync')
    note(error ?? status)
    if (status === 'conflict') await at.do('decide')
  }

  async function enter(at: SeparateProgram) {
    const id = randomUUID()
    await at.do('enter', id, 500 + below(30_000), below(4) === 0)
    all.push(id)
  }

  /** Somebody works without internet for a while. */
  async function travel(at: SeparateProgram) {
    await at.do('offline', true)
    for (let entries = below(4); entries > 0; entries--) await enter(at)
    await at.do('offline', false)
  }

  function step(at: SeparateProgram): Promise<unknown>[] {
    const chance = below(20)
    if (chance < 2) return [at.do('issue')]
    if (chance === 2) return [at.do('lock')]
    if (chance === 3) return [travel(at)]
    // What is entered while a sync runs is new to it.
    return [sync(at), wait(below(100)).then(() => enter(at))]
  }

  /** Somebody at his computer, who goes on after whatever has gone wrong. */
  async function person(at: SeparateProgram) {
    const tried = (work: Promise<unknown>) => work.catch((error: Error) => note(error instanceof Ended ? 'power cut' : error.message))
    for (let steps = 0; steps < STEPS && performance.now() < end; steps++) {
      const cut = below(20) === 0 && wait(below(300)).then(() => at.kill())
      await tried(at.do('open'))
      await Promise.all(step(at).map(tried))
      await cut
    }
  }

  service.faults.delay = () => below(10)
  service.faults.drops = () => below(150) === 0
  service.faults.cuts = () => below(150) === 0
  const end = performance.now() + LIMIT * 1000
  await Promise.all(programs.map(person))

  service.faults.drops = service.faults.cuts = () => false
  for (let round = 0; round < 3; round++) {
    for (const at of programs) {
      await at.do('open')
      await at.do('offline', false)
      // Whoever was offline is connected again.
      await at.do('open')
      await sync(at)
    }
  }
  assert.deepEqual(
    Object.keys(count).filter(what => WRONG.test(what)),
    [],
  )
  const head = service.companies.get('c1')!.versions.at(-1)!
  const found = await Promise.all(programs.map(at => at.do('look')))
  for (const { digest, isWhole } of found) assert.deepEqual([digest, isWhole], [head.digest, true])
  const [{ entries, numbers }] = found as [(typeof found)[0]]
  assert.equal(new Set(entries).size, entries.length, 'nothing is there twice')
  assert.equal(new Set(numbers).size, numbers.length, 'no number is given twice')
  const kept = new Set([...entries, ...found.flatMap(({ kept }) => kept.flat())])
  assert.deepEqual(
    all.filter(id => !kept.has(id)),
    [],
    'lost',
  )
  for (const [i, at] of programs.entries()) {
    const newest = found[i]?.kept.at(-1)
    if (newest) assert.deepEqual(await at.do('recover'), newest, 'what gave way can be seen again')
  }
  t.diagnostic(`${JSON.stringify(count)}, ${all.length} entries, ${entries.length} in version ${head.revision}, ${numbers.length} numbers`)
})
