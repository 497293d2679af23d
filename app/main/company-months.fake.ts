// Three months of one company, played at random: its Owner at two computers, an Admin whose clock is wrong, and staff with a password alone.
// Lines break, answers get lost, programs are killed, disks come back from images, drives travel. Each step is a line of text, so that a
// failing story can be played again, and shortened by hand.

import { randomUUID } from 'node:crypto'
import { cpSync, mkdirSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { accountService } from '../cloud/account-service.fake.ts'
import { certificate, mailServer, PASSWORD as MAIL_PASSWORD } from '../email/mail-server.fake.ts'
import { CLIENT, identityServer } from '../google/identity-server.fake.ts'
import { GOOGLE, internet } from '../google/network.fake.ts'
import { add, setClock, today } from '../shared/business-date.ts'
import type { TeamAction, TeamReply } from '../shared/cloud.ts'
import type { ActionName, Actions, OperationName, Signatures } from '../shared/operations/index.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { PASSWORD } from './program.fake.ts'
import { pdf } from './receipts.fake.ts'
import { accountService as SERVICE, version } from './release.ts'
import { Ended, marksIn, type SeparateProgram, separateProgram } from './separate-program.fake.ts'

const START = Date.parse('2026-10-05T09:00:00Z')
const [MINUTE, DAY] = [60_000, 86_400_000]
const MONTHS = 91 * DAY
const STAFF = 'mias own password'
/** The clock of the Admin. */
const SLOW = -4 * MINUTE

interface Computer {
  name: string
  folder: string
  program: SeparateProgram
  /** Of its clock. */
  error: number
  /** What its users were told is saved, by its marks. */
  told: Set<number>
  /** Its Owner wants no sync there. */
  isAlone?: boolean
  /** What its disk was like once. */
  image?: string
  /** The work on a drive that is away. */
  trip?: { folder: string; told: Set<number> } | undefined
}

type Deed = (at: Computer, number: number) => Promise<unknown>

/** Something that must never happen, and no refusal that somebody reads. */
export class Fault extends Error {}

export async function company(t: { after(work: () => unknown): void }) {
  const place = temporaryFolder(t)
  let ahead = START - Date.now()
  setClock(() => Date.now() + ahead)
  const google = identityServer()
  const service = accountService({ live: true })
  const { port, certificates } = await internet(
    t,
    (asked, reply, body) => (asked.headers.host === SERVICE ? service : google).answer(asked, reply, body),
    [...GOOGLE, SERVICE],
  )
  const mail = await mailServer()
  t.after(mail.close)
  const [trusted, client, installed, stick] = ['internet.pem', 'client.json', 'installed', 'stick'].map(name => join(place, name)) as [
    string,
    string,
    string,
    string,
  ]
  writeFileSync(trusted, certificates + certificate)
  writeFileSync(client, JSON.stringify({ version: 1, ...CLIENT }))
  for (const folder of [join(installed, 'resources', version), stick]) mkdirSync(folder, { recursive: true })
  for (const file of ['ZRNPane.exe', `resources/${version}/program.mjs`]) writeFileSync(join(installed, file), file)

  const preload = ['../travel/installed.fake.ts', '../../test/mail-port.ts'].map(
    file => pathToFileURL(join(import.meta.dirname, file)).href,
  )
  const env = { INSTALLED: installed, MAIL_PORT: String(mail.account.port), NODE_COMPILE_CACHE: join(place, 'compiled') }
  const programs: SeparateProgram[] = []
  function start(folder: string, person: string, error = 0) {
    const own = separateProgram({ folder, port, trusted, client, person, preload, env, ahead: () => ahead + error })
    programs.push(own)
    return own
  }
  t.after(() => Promise.all(programs.map(one => one.kill())))
  const computer = (name: string, person: string, error = 0): Computer => {
    const folder = join(place, name)
    return { name, folder, error, program: start(folder, person, error), told: new Set() }
  }
  const computers = [computer('office', 'ann'), computer('home', 'ann'), computer('admin', 'bob', SLOW)] as const
  const [office, home, admin] = computers

  // ---- What somebody does

  const ask = <N extends OperationName>({ program }: Pick<Computer, 'program'>, name: N, ...given: unknown[]) =>
    program.do('ask', name, ...given) as Promise<Awaited<ReturnType<Signatures[N]>>>
  const change = <A extends ActionName>(at: Pick<Computer, 'program'>, action: A, input: Actions[A]) =>
    ask(at, 'record-change', action, input)

  const team = async <A extends TeamAction>(at: Computer, action: A, input: object = {}) =>
    (await ask(at, 'company-team', { action, input })) as TeamReply<A>
  async function invite() {
    await office.program.do('open')
    await admin.program.do('offline', false).catch(() => {})
    await admin.program.do('signIn', 'join')
    const { code } = await team(admin, 'request', { confirm: true, format: 'short-v1' })
    const { review } = await team(office, 'review', { code })
    await team(office, 'invite', { confirm: true, code, review })
    const { invitations } = await team(admin, 'invitations')
    await team(admin, 'accept', { confirm: true, id: invitations[0]?.id })
  }

  let marks = 0
  /** Enters something with a mark. Whoever is told that it is saved counts on it. */
  async function enter(at: Computer, work: (mark: string) => Promise<unknown>) {
    const mark = (marks += 1)
    await work(`No-${mark}-`)
    at.told.add(mark)
  }
  async function oldInvoice(at: Computer, number: string) {
    const { business: businessId } = await see(at)
    const invoice = { clientId: 'acme', number, issuedOn: '2026-07-01', startsOn: '', dueOn: '2026-08-01' }
    const amounts = { originalAmount: '100', openingAmount: '100' }
    await ask(at, 'old-invoice-save', { businessId, originalId: '', confirm: true, invoice: { ...invoice, ...amounts } })
  }
  const pick = <T>(list: readonly T[], number: number): T | undefined => list.at(number % (list.length || 1))
  const see = ({ program }: Computer) => program.do('see')

  async function sync(at: Computer) {
    const { status, error } = await at.program.do('sync')
    if (status !== 'conflict') return error ?? status
    await decide(at)
    return 'decided'
  }

  /** Somebody has seen both versions, and takes that of the others. What only he had gives way, and lies in a copy. */
  async function decide(at: Computer) {
    const marksHere = async () => new Set((await see(at)).marks)
    const own = (await marksHere()).difference(inCloud())
    try {
      await at.program.do('decide')
    } catch (error) {
      // Nobody knows how far it has come.
      if (error instanceof Ended) for (const mark of own) gaveWay.add(mark)
      throw error
    }
    const gone = own.difference(await marksHere())
    const lost = gone.difference(new Set(await at.program.do('keptMarks')))
    if (lost.size) throw new Fault(`Gave way at ${at.name}, and lies in no copy: ${[...lost].join(', ')}`)
    for (const mark of gone) gaveWay.add(mark)
  }
  const gaveWay = new Set<number>()

  const deeds = {
    sync,
    client: at => enter(at, name => change(at, 'client', { name, address: '1 Dale Road, York' })),
    draft: at =>
      enter(at, description =>
        change(at, 'document', {
          kind: 'invoice',
          clientId: 'acme',
          date: today(),
          due: add(today(), 14),
          supply: today(),
          lines: [{ description, quantity: 1, price: 100, vat: 0 }],
        }),
      ),
    async issue(at, number) {
      const drafts = async () => (await see(at)).documents.filter(({ number }) => !number)
      if (!(await drafts()).length) await deeds.draft(at)
      const { id = '' } = pick(await drafts(), number) ?? {}
      const { reviewHash } = await ask(at, 'document-readiness', { id })
      await ask(at, 'cloud-invoice-issue', { id, reviewHash })
      note((await see(at)).documents)
    },
    async pay(at, number) {
      const { id } =
        pick(
          (await see(at)).documents.filter(({ balance }) => balance > 0),
          number,
        ) ?? {}
      if (id === undefined) return
      await enter(at, note =>
        change(at, 'payment', { id, amount: '10', date: today(), method: 'Bank transfer', note, paymentRequestId: randomUUID() }),
      )
    },
    async receipt(at) {
      const file = join(place, 'receipt.pdf')
      writeFileSync(file, pdf(3000))
      await at.program.do('choose', file)
      await ask(at, 'receipt-choose')
      await enter(at, description =>
        change(at, 'expense-save', { date: today(), amount: String(marks), vat: '0', category: 'Other', description, supplier: 'Shop' }),
      )
    },
    'old-invoice': at => enter(at, number => oldInvoice(at, number)),
    async 'old-payment'(at, number) {
      const { business: businessId, oldInvoices } = await see(at)
      const { id: invoiceId, remaining: expectedRemainingPence } =
        pick(
          oldInvoices.filter(({ remaining }) => remaining),
          number,
        ) ?? {}
      if (invoiceId === undefined) return
      await enter(at, reference =>
        ask(at, 'old-invoice-payment', {
          businessId,
          invoiceId,
          confirm: true,
          operationId: randomUUID(),
          expectedRemainingPence,
          date: today(),
          // The same sum on two computers may be one payment.
          amount: String(1 + (number % 9)),
          method: 'Bank transfer',
          reference,
        }),
      )
    },
    async letter(at, number) {
      const { id } =
        pick(
          (await see(at)).documents.filter(({ number, isSent }) => number && !isSent),
          number,
        ) ?? {}
      if (id === undefined) return
      await change(at, 'smtp', {
        host: 'localhost',
        port: 587,
        secure: false,
        user: 'ann',
        password: MAIL_PASSWORD,
        from: 'office@hill.example',
      })
      await ask(at, 'document-email-send', id, { confirm: true })
      if (number % 3) await deeds.resume(at)
    },
    /** Letters that wait go out. */
    resume: at => ask(at, 'email-queue-action', { action: 'resume' }),
    async close(at, number) {
      // Whose clock is ahead closes no day on which the others still work.
      const to = add(today(), -5 - (number % 40))
      await change(at, 'period-lock', { from: add(to, -30), to, reason: 'VAT return sent' })
    },
    async archive(at) {
      await ask(at, 'business-status-set', { archived: true, confirm: true })
    },
    lock: ({ program }) => program.do('lock'),
    offline: ({ program }) => program.do('offline', true),
    online: ({ program }) => program.do('offline', false),
    kill: ({ program }) => program.cut(),
    async image(at) {
      await at.program.cut()
      at.image = join(place, `image of ${at.name}`)
      rmSync(at.image, { recursive: true, force: true })
      cpSync(at.folder, at.image, { recursive: true })
    },
    /** The disk is lost, and comes back as it was at its last image. */
    async restore(at) {
      await at.program.cut()
      rmSync(at.folder, { recursive: true })
      cpSync(at.image!, at.folder, { recursive: true })
      giveUp(at)
    },
    /** Something has damaged the file that holds the records, or removed it. */
    async damage(at, number) {
      const file = await at.program.do('vault')
      await at.program.cut()
      if (number % 2) rmSync(file)
      else truncateSync(file, statSync(file).size / 2)
    },
    /** Somebody logs in with his password, as without internet. */
    async password(at) {
      const { currentUser, offlineConfigured } = await ask(at, 'public-state')
      if (!offlineConfigured) return
      await at.program.do('lock')
      await ask(at, 'vault-unlock', { password: PASSWORD, userId: currentUser?.id })
      await deeds.client(at)
    },
    /** By up to three days. */
    async clock(at, number) {
      at.error = (number - 50) * 90 * MINUTE
      await at.program.do('later', ahead + at.error)
    },
    /** The Admin is sent away, and let in again. */
    async dismiss(_at) {
      await office.program.do('open')
      const { members, revision } = await team(office, 'members')
      const { accountId } = members.find(({ role }) => role === 'admin') ?? {}
      if (accountId !== undefined) await team(office, 'remove', { confirm: true, accountId, revision })
      await invite()
    },
    async delete(at) {
      const { token, hasUnsent } = await ask(at, 'local-deletion-preview')
      await ask(at, 'local-deletion-confirm', { token, password: PASSWORD, confirm: true })
      // Whoever reads that something wasn't sent yet, and goes on, wants to lose it.
      if (hasUnsent) giveUp(at)
    },
    async staff(at, number) {
      const { localUsers } = await ask(at, 'public-state')
      // The service looks after who works in a company, so nobody gets a password there any more.
      const userId = localUsers.find(({ name }) => name === 'Mia')?.id
      if (userId === undefined) return
      await at.program.do('lock')
      await ask(at, 'vault-unlock', { password: STAFF, userId })
      try {
        // Until she has written it, the program has what the others have done.
        await pass(MINUTE)
        await deeds.draft(at)
        await deeds.issue(at, number)
      } finally {
        await at.program.do('lock')
      }
    },
    async local(at) {
      at.isAlone = true
      await ask(at, 'workspace-sync-set', { confirm: true, mode: 'local' })
    },
    async cloud(at) {
      await ask(at, 'workspace-sync-set', { confirm: true, mode: 'cloud' })
      at.isAlone = false
    },
    /** Somebody wants his own version back, after he has seen what the others made of it. */
    async recover(at) {
      if (!(await at.program.do('keptMarks')).length) return
      await at.program.do('recover').catch((error: unknown) => {
        if (!(error instanceof Ended)) throw error
      })
      // What he has entered since has gone, unless the others have it.
      giveUp(at)
    },
    async leave(at, number) {
      await at.program.do('choose', stick)
      const { destination } = (await ask(at, 'usb-prepare', { password: PASSWORD })) ?? {}
      if (destination === undefined) return
      const away = { ...at, program: start(destination, 'ann', at.error), told: new Set<number>() }
      at.trip = { folder: destination, told: away.told }
      await ask(away, 'vault-unlock', { password: PASSWORD })
      for (const work of [deeds.client, deeds['old-payment'], deeds.pay]) await work(away, number)
      await away.program.kill()
    },
    async return(at) {
      if (at.trip === undefined) return
      await at.program.do('choose', at.trip.folder)
      const { token } = (await ask(at, 'usb-return-open')) ?? {}
      await ask(at, 'usb-return-merge', { token, confirm: true, password: PASSWORD })
      at.told = at.told.union(at.trip.told)
      at.trip = undefined
    },
    async stay(at) {
      await ask(at, 'usb-trip-cancel', { confirm: true, password: PASSWORD })
      at.trip = undefined
    },
  } satisfies Record<string, Deed>
  type DeedName = keyof typeof deeds

  // ---- What must hold

  /** Of the invoices that anybody has ever seen, by their numbers. */
  const numbers = new Map<string, string>()
  function note(documents: { id: string; number: string | null }[]) {
    for (const { id, number } of documents) {
      if (!number) continue
      for (const [known, other] of numbers) {
        if ((known === number) !== (other === id)) throw new Fault(`Two invoices have one number, or one has two: ${known}, ${number}`)
      }
      numbers.set(number, id)
    }
  }

  /** The numbers of invoices that somebody has got. */
  const [sent, sentAlone] = [new Set<string>(), new Set<string>()]
  const inCloud = () => new Set(marksIn([...service.companies.values()].map(({ versions }) => versions.at(-1)?.snapshot)))
  /** Of what was entered here only the others have anything now. */
  const giveUp = (at: Computer) => void (at.told = at.told.intersection(inCloud()))

  async function check(at: Computer) {
    const { marks, entered, documents, isWhole } = (await see(at).catch(() => {})) ?? {}
    // While the business is locked, nobody sees anything.
    if (!marks || !entered || !documents) return
    const lost = at.told.difference(inCloud()).difference(new Set(marks)).difference(gaveWay)
    if (lost.size) throw new Fault(`Lost at ${at.name}: ${[...lost].join(', ')}`)
    const twice = entered.filter((mark, i) => entered.indexOf(mark) !== i)
    if (twice.length) throw new Fault(`There twice at ${at.name}: ${twice.join(', ')}`)
    if (!isWhole) throw new Fault(`A receipt is missing at ${at.name}.`)
    note(documents)
    for (const letter of mail.messages.splice(0)) {
      const [number = ''] = /INV-\d+/.exec(letter) ?? []
      // Whoever works without the others doesn't know what they send.
      if (computers.some(({ isAlone }) => isAlone)) sentAlone.add(number)
      if (sent.has(number) && !sentAlone.has(number)) throw new Fault(`The letter with ${number} has gone out twice.`)
      sent.add(number)
    }
  }

  // ---- The line to the service

  let trouble: { kind: string; at: number; program: SeparateProgram } | undefined
  let requests = 0
  const dies = () => void trouble?.program.cut().catch(() => {})
  service.faults.cuts = () => {
    const { kind, at = Infinity } = trouble ?? {}
    requests++
    if (kind === 'killed' && requests === at) dies()
    return requests > at ? kind !== 'once' : requests === at && (kind === 'cut' || kind === 'killed')
  }
  service.faults.drops = () => {
    const isDue = requests === trouble?.at
    if (isDue && trouble?.kind === 'killed-after') dies()
    return isDue
  }

  // ---- The company

  /** Programs that are running do by themselves what is due by then. */
  const pass = async (milliseconds: number) => {
    // What one has sent the others have by then.
    for (const part of [milliseconds / 2, milliseconds / 2]) {
      ahead += part
      const running = computers.filter(({ program }) => program.isRunning)
      await Promise.all(running.map(({ program, error }) => program.do('later', ahead + error).catch(() => {})))
      if (!part) return
    }
  }

  async function begin() {
    // They take a moment to start.
    for (const other of [home, admin]) void ask(other, 'boot-state')
    await ask(office, 'vault-unlock', { password: PASSWORD })
    await office.program.do('acceptTerms')
    await office.program.do('begin')
    for (const number of ['2026-07', '2026-08']) await oldInvoice(office, number)
    // Two issue invoices at the same moment only where both find some.
    for (let drafts = 0; drafts < 5; drafts++) await deeds.draft(office)
    await ask(office, 'local-user-save', { name: 'Mia', role: 'Manager', password: STAFF, actorPassword: PASSWORD })
    await office.program.do('offline', false)
    await office.program.do('signIn')
    const { reviewHash } = await ask(office, 'cloud-publish-preview')
    await ask(office, 'cloud-publish', { confirm: true, reviewHash })
    await home.program.do('open')
    await invite()
    await admin.program.do('open')
    for (const at of computers) {
      await at.program.cut()
      at.image = join(beginning, at.name)
      cpSync(at.folder, at.image, { recursive: true })
    }
    for (const [name, own] of service.companies) began.set(name, structuredClone(own))
  }

  const beginning = join(place, 'beginning')
  const began = new Map<string, object>()
  /** The same company once more, from its first day. */
  async function again() {
    ahead = START - Date.now()
    for (const at of computers) {
      await at.program.cut()
      rmSync(at.folder, { recursive: true })
      cpSync(join(beginning, at.name), at.folder, { recursive: true })
      Object.assign(at, {
        error: at === admin ? SLOW : 0,
        told: new Set(),
        image: join(beginning, at.name),
        trip: undefined,
        isAlone: false,
      })
      await at.program.do('later', ahead + at.error)
    }
    for (const [name, own] of began) Object.assign(service.companies.get(name)!, structuredClone(own))
    for (const known of [gaveWay, numbers, sent, sentAlone]) known.clear()
    mail.messages.length = 0
  }

  /** Opens the company, and ends what somebody has chosen for a while, so that he can work here with the others again. */
  async function relieve(at: Computer) {
    if (Math.abs(at.error) > 5 * MINUTE) {
      at.error = 0
      await at.program.do('later', ahead)
      // By the clock, nobody may have touched it for hours.
      await at.program.do('lock')
    }
    const isOut = at === admin && ![...service.companies.values()].some(({ members }) => members.size > 1)
    if (isOut) {
      await relieve(office)
      await invite()
    }
    await at.program.do('open')
    const { data, businessLifecycle, workspace } = await ask(at, 'public-state')
    if (businessLifecycle.archived) await ask(at, 'business-status-set', { archived: false, confirm: true })
    // A drive that was pulled out while somebody worked there waits for two minutes.
    if (at.trip) await pass(3 * MINUTE)
    // Meanwhile the business may have been locked, since nobody touched it.
    await at.program.do('open')
    if ((await see(at)).isAway) await (at.trip ? deeds.return(at) : deeds.stay(at))
    if (data.preferences.offline) await deeds.online(at)
    if (workspace.storage.syncMode === 'local') await deeds.cloud(at)
    await at.program.do('open')
    await sync(at)
  }

  /** Its customer gets it, too. */
  async function invoice(at: Computer) {
    await deeds.draft(at)
    await deeds.issue(at, -1)
    const { number } = (await see(at)).documents.findLast(({ number, isSent }) => number && !isSent)!
    await deeds.letter(at, -1)
    for (let minutes = 0; !mail.messages.some(letter => letter.includes(number!)); minutes++) {
      if (minutes > 9) throw new Error(`${number} never goes out.`)
      await pass(MINUTE)
    }
  }

  /** Whatever has happened: by what the program offers, somebody gets to where he can work and the others have it. */
  async function wayOn(at: Computer) {
    trouble = undefined
    const tried: string[] = []
    try {
      await relieve(at)
      for (const work of [async () => {}, deeds.client, invoice]) {
        await work(at)
        do {
          if (tried.length > 9) throw new Error('It goes on and on.')
          await at.program.do('open')
          tried.push(await sync(at))
        } while (tried.at(-1) !== 'synced')
      }
    } catch (error) {
      throw new Fault(`No way on at ${at.name} (${tried.join(', ')}): ${(error as Error).message}`)
    }
  }

  const names = Object.keys(deeds) as DeedName[]
  const entries: DeedName[] = ['client', 'draft', 'issue', 'pay', 'receipt', 'old-invoice', 'old-payment', 'letter']
  const often: DeedName[] = [...entries, 'issue', 'old-payment', 'sync', 'sync']
  const troubles = ['cut', 'lost', 'once', 'killed', 'killed-after']

  /** A step that `play` takes. */
  function invent(chance: () => number, steps: number): string {
    const below = (most: number) => Math.floor(chance() * most)
    const of = <T>(list: readonly T[]) => list[below(list.length)]!
    // Most of it happens within minutes, and the months go by in between.
    const minutes = below(5) ? below(5) : below((10 * MONTHS) / steps / MINUTE)
    const [at, other] = computers.toSorted(() => chance() - 0.5).map(({ name }) => name)
    const what = () => (below(3) ? of(often) : of(names))
    // Mia works at one computer alone.
    const deed = (at: string | undefined, what: DeedName) => [what === 'staff' ? office.name : at, what, below(100)].join(' ')
    const first = what()
    // Two often do the same at the same moment, above all what both may.
    const second = below(2) ? first : what()
    const isAlone = below(['issue', 'old-payment'].includes(first) ? 2 : 5) > 0 || [first, second].includes('staff')
    const trouble = below(isAlone ? 3 : 9) ? '' : ` ${of(troubles)} ${1 + below(12)}`
    return `${minutes} ${deed(at, first)}${trouble}${isAlone ? '' : ` + ${deed(other, second)}`}`
  }

  /**
   * Plays one step: so many minutes later somebody does something at a computer, and at some request to the service something happens.
   * After a `+` somebody else does something at the same moment.
   */
  async function play(line: string): Promise<string> {
    const [first = '', ...others] = line.split(' + ')
    const [minutes, ...step] = first.split(' ')
    await pass(Number(minutes) * MINUTE)
    requests = 0
    const outcomes = await Promise.all([step, ...others.map(other => other.split(' '))].map(one))
    trouble = undefined
    for (const at of computers) if (line.includes(at.name)) await check(at)
    return outcomes.join(' | ')
  }

  /** In the end everybody can work, and all have the same. */
  async function finish() {
    for (const at of computers) await wayOn(at)
    await deeds.staff(office, -1).catch((error: unknown) => {
      throw new Fault(`No way on for Mia: ${(error as Error).message}`)
    })
    for (const at of computers) {
      await at.program.do('open')
      await sync(at)
      await check(at)
      const [own] = service.companies.values()
      const { digest, documents } = await see(at)
      if (digest !== own?.versions.at(-1)?.digest) throw new Fault(`${at.name} has other records than the others.`)
      const gone = new Set(numbers.keys()).difference(new Set(documents.map(({ number }) => number)))
      if (gone.size) throw new Fault(`Gone at ${at.name}: ${[...gone].join(', ')}`)
    }
  }

  /** Few are quicker than the program, which first has what the others have done, and asks where it can't say whose work holds. */
  async function look(at: Computer) {
    await at.program.do('later', ahead + at.error)
    const { cloudStatus } = await ask(at, 'public-state')
    if (cloudStatus?.status === 'conflict') await decide(at)
  }

  async function one([where, what, number, kind, request]: string[]): Promise<string> {
    const at = computers.find(({ name }) => name === where)!
    try {
      if (kind) trouble = { kind, at: Number(request), program: at.program }
      await (Number(number) % 4 ? at.program.do('open') : relieve(at))
      if (Number(number) % 5) await look(at)
      await deeds[what as DeedName](at, Number(number))
      return 'done'
    } catch (error) {
      if (error instanceof Fault) throw error
      return error instanceof Ended ? 'ended' : (error as Error).message
    } finally {
      if (kind?.startsWith('killed')) await at.program.cut()
    }
  }

  return { begin, again, invent, play, finish }
}
