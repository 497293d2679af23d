// Somebody takes a business along, works there and brings it home, again and again, while the power fails and drives are pulled out,
// fill up or can't be written. `travel/torture.test.ts` starts it on two drives of its own and reads what it prints.

import { spawnSync } from 'node:child_process'
import { cpSync, existsSync, globSync, mkdirSync, readdirSync, rmSync, statfsSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { fakeHost } from '../host/fake.ts'
import { failing, stepwise, unbroken } from './faults.fake.ts'
import { createMainSide } from './main-side.ts'
import { left } from './originals-left.fake.ts'
import { receiptSaver } from './originals-torture.fake.ts'
import { closeSession } from './process.ts'
import { LARGEST } from './receipts.fake.ts'
import { recordsIn } from './saving/vault-file.ts'
import { carrierOf } from './session/carrier.ts'
import { opening } from './session/opening.ts'
import { setClock } from '../shared/business-date.ts'
import { message, wire } from '../shared/messages/failure.ts'
import { inWords } from '../shared/system-errors.ts'
import { addRows } from '../shared/texts/dictionary.ts'
import { base } from '../shared/texts/index.ts'
import { random } from '../vault/random.fake.ts'
import { open } from '../travel/drive.ts'
import { travelHandlers } from '../travel/operations.ts'
import { VAULT } from '../travel/package.ts'

// What counts here is how often something happens.
LARGEST.bytes = 4000
// As the page knows them.
addRows(base)

/** What may happen at any step of whatever is done. */
const TROUBLES = ['power cut', 'one refused write', 'drive pulled out', 'drive full', 'office full', 'drive write-protected'] as const
type Trouble = (typeof TROUBLES)[number]

const ROOM = '80m'
const GOLDEN = (Math.sqrt(5) - 1) / 2

/** A folder of a trip on some drive. */
interface Copy {
  id: string
  folder: string
  /** So many receipts were saved in it, as its user was told. */
  saved: number
}

interface Outcome {
  deeds: Record<string, number>
  troubles: number
  lost: number
  /** What users were told, with the trouble and what they were doing. */
  told: string[]
}

interface Place {
  /** With two drives in it: `office` and `drives`. Where these are `mounted`, they may be filled and write-protected. */
  folder: string
  mounted: boolean
  template: string
  installed: string
  key: Buffer
}

async function torture({ folder, mounted, template, installed, key }: Place, chance: () => number, seconds: number) {
  const [office, drives] = [join(folder, 'office'), join(folder, 'drives')]
  const below = (most: number) => Math.floor(chance() * most)
  const oneOf = <T>(list: readonly T[]): T => list[below(list.length)]!
  const outcome: Outcome = { deeds: {}, troubles: 0, lost: 0, told: [] }
  const told = new Set<string>()
  const steps: Record<string, number> = {}
  let later = 0
  setClock(() => Date.now() + later)
  /** What has been done since the business was new, for whoever has to find a fault. */
  let story: string[] = []

  const home = join(office, 'data')
  let stick = join(drives, 'E')
  let saved = 0
  let copies: Copy[] = []
  /** Trips that their user has given up. */
  let givenUp = new Set<string>()

  function begin() {
    for (const folder of [home, ...readdirSync(drives).map(name => join(drives, name))]) rmSync(folder, { recursive: true, force: true })
    cpSync(template, home, { recursive: true })
    mkdirSync(stick)
    saved = left(home, key).receipts
    copies = []
    givenUp = new Set()
    story = []
  }

  // ---- Two computers

  function atHome() {
    const { state, add } = receiptSaver(home, key)
    Object.assign(state, { device: Promise.resolve('d'.repeat(64)) })
    const host = fakeHost()
    const side = createMainSide(host, state)
    const carrier = carrierOf(state, side, opening(side.main, state, side))
    const handlers = travelHandlers(side.main, carrier, { program: installed, version: '1.0.0', userData: home })
    const choose = (folder: string) => host.next('showOpenDialog', { canceled: false, filePaths: [folder] })
    const ask = <T>(work: () => T) => side.main.transaction(work)
    return {
      add,
      prepare: () => (choose(stick), ask(() => handlers['usb-prepare']())),
      async bring(folder: string) {
        choose(folder)
        const shown = await ask(() => handlers['usb-return-open']())
        return ask(() => handlers['usb-return-merge']({ token: shown?.token, confirm: true }))
      },
      resume: () => ask(() => handlers['usb-trip-cancel']({ confirm: true })),
      /** In a power cut nobody tells the drive that it is free again. */
      leave(trouble: Trouble | undefined) {
        if (trouble !== 'power cut') handlers['usb-return-clear']()
        closeSession(state)
      },
    }
  }

  async function workAway(copy: Copy, receipts: number) {
    const drive = open(copy.folder)!
    drive.acquire()
    const { state, add } = receiptSaver(drive.folder, key, drive)
    try {
      for (let i = 0; i < receipts; i++) copy.saved = await add()
      drive.release()
    } finally {
      closeSession(state)
    }
  }

  // ---- What happens to them

  /** Puts a drive in once more, in another way. */
  const mount = (drive: string, how: string) => spawnSync('mount', ['-o', `remount,${how}`, drive])
  const gone = () => `${stick}-gone`

  const happens: { [T in Trouble]?: () => void } = {
    'drive pulled out': () => unbroken.renameSync(stick, gone()),
    'drive write-protected': () => void mount(drives, 'ro'),
    'drive full': () => fill(drives),
    'office full': () => fill(office),
  }

  function fill(drive: string) {
    const { blocks, bavail, bsize } = statfsSync(drive)
    mount(drive, `size=${(blocks - bavail) * bsize + below(200_000)}`)
  }

  /** The user makes room, and puts the drive in again. Some computers give it another letter. */
  function mend(trouble: Trouble) {
    if (/full|protected/.test(trouble)) mount(trouble === 'office full' ? office : drives, `rw,size=${ROOM}`)
    if (existsSync(gone())) {
      const made = existsSync(stick) ? readdirSync(stick, { recursive: true }) : []
      if (made.length) throw fault(`Written where the drive was: ${made.join(', ')}`)
      unbroken.renameSync(gone(), stick)
    }
    if (below(4) === 0) {
      const renamed = join(drives, oneOf(['E', 'F', 'G']))
      if (existsSync(renamed)) return
      unbroken.renameSync(stick, renamed)
      for (const copy of copies) copy.folder = copy.folder.replace(stick, renamed)
      stick = renamed
    }
  }

  /** Each trouble comes at another step of a deed each time, until it has come at all of them. What counts is decided in the last ones. */
  const tried: Record<string, number> = {}
  function stepFor(what: string, steps: number): number {
    tried[what] = ((tried[what] ?? chance()) + GOLDEN) % 1
    return Math.floor(Math.sqrt(tried[what]) * steps)
  }

  /** Does something while a trouble comes at one of its steps. Answers the refusal, if it was one. */
  async function during(name: string, trouble: Trouble | undefined, deed: () => Promise<unknown>): Promise<Error | undefined> {
    let refusal: Error | undefined
    const work = async () => {
      try {
        await deed()
      } catch (error) {
        refusal = error as Error
      }
    }
    const at = stepFor(`${name}, ${trouble}`, steps[name] ?? 40)
    story.push(`${name}${trouble ? ` (${trouble} at step ${at})` : ''}`)
    outcome.deeds[name] = (outcome.deeds[name] ?? 0) + 1
    if (trouble === 'power cut' || trouble === 'one refused write') await failing(at, trouble === 'power cut', work)
    else {
      let isDue = trouble !== undefined
      const isBefore = below(2) === 0
      const come = () => {
        isDue = false
        happens[trouble!]?.()
      }
      const number = await stepwise(
        number => (step, _, act) => {
          // A drive that goes right before a folder is made on it leaves nobody the time to see that.
          const isNow = isDue && number >= at && step !== 'mkdirSync'
          if (isNow && isBefore) come()
          const done = act()
          if (isNow && !isBefore) come()
          return done
        },
        work,
      )
      if (!trouble) steps[name] = number
    }
    if (refusal && trouble && trouble !== 'power cut') told.add(`${name}, ${trouble}: ${said(refusal)}`)
    if (trouble) {
      outcome.troubles++
      mend(trouble)
      // Whoever ended without a word has the drive for two more minutes.
      later += 180_000
    }
    return refusal
  }

  // ---- What must hold

  /** The sentence that the user reads. Where the program has none for a failure, he gets a general one with a plain code. */
  function said(refusal: Error): string {
    const sentence = message(wire(inWords(refusal)))
    if (/\[[A-Z]+\]$/.test(sentence)) throw fault(`Nobody learns what to do: ${sentence} ${refusal.stack}`)
    return sentence
  }

  const fault = (what: string) => new Error(`${what}\n${story.join('\n')}`)

  function check() {
    const office = recordsIn(join(home, 'business.flvault'), key)
    if (!office) throw fault('The office doesn’t open.')
    const { active, history = [] } = office.travelState ?? {}
    for (const folder of globSync('*/ZRN-Pane-Travel-*', { cwd: drives }).map(name => join(drives, name))) {
      if (copies.some(copy => copy.folder === folder)) continue
      const id = recordsIn(join(folder, VAULT), key)?.travelContext?.payload.tripId
      if (!id) throw fault('What was prepared doesn’t open.')
      copies.push({ id, folder, saved })
    }
    for (const { id, folder, saved } of copies) {
      count(dirname(join(folder, VAULT)), saved, 'on the drive')
      if (active?.payload.tripId !== id && !givenUp.has(id) && !history.some(trip => trip.id === id && trip.status === 'returned')) {
        throw fault('Somebody may work in a folder that can never come home.')
      }
    }
    count(home, saved, 'in the office')
    return active?.payload.tripId
  }

  function count(folder: string, saved: number, where: string) {
    const { receipts, inPlace } = left(folder, key)
    outcome.lost += Math.max(0, saved - receipts)
    if (!inPlace || receipts < saved) throw fault(`${receipts} of ${saved} receipts are left ${where}, ${inPlace ? '' : 'not '}in place.`)
  }

  // ---- What somebody does

  async function next(active: string | undefined) {
    const trouble = below(2) ? oneOf(TROUBLES.filter(name => mounted || !/full|protected/.test(name))) : undefined
    const own = copies.filter(({ id }) => id === active)
    const copy = own.length ? oneOf(own) : undefined
    const must = (refusal: Error | undefined) => {
      if (refusal && !trouble) throw fault(`Nothing was wrong, and yet: ${refusal.stack}`)
    }
    const here = atHome()

    if (active === undefined) {
      if (below(3) === 0) {
        must(await during('save in the office', trouble, async () => void (saved = await here.add())))
      } else must(await during('prepare', trouble, here.prepare))
      here.leave(trouble)
    } else if (!copy || below(12) === 0) {
      must(await during('resume', trouble, here.resume))
      here.leave(trouble)
      if (recordsIn(join(home, 'business.flvault'), key)?.travelState?.active === null) givenUp.add(active)
    } else if (below(3)) {
      here.leave(trouble)
      if (below(8) === 0) {
        const folder = join(drives, `copy-${copies.length}`, basename(copy.folder))
        cpSync(copy.folder, folder, { recursive: true })
        copies.push({ ...copy, folder })
      }
      const receipts = 1 + below(3)
      must(await during('work on the drive', trouble, () => workAway(copy, receipts)))
      later += 180_000
    } else {
      must(await during('return', trouble, () => here.bring(copy.folder)))
      here.leave(trouble)
      const { history = [] } = recordsIn(join(home, 'business.flvault'), key)?.travelState ?? {}
      if (history.some(({ id }) => id === active)) ({ saved } = copy)
    }
  }

  const end = performance.now() + seconds * 1000
  begin()
  while (performance.now() < end) {
    await next(check())
    if (saved > 25 || copies.length > 6) begin()
  }
  check()
  return { ...outcome, told: [...told].toSorted() }
}

if (import.meta.main) {
  const [folder = '', mounted, template = '', installed = '', key = '', seconds] = process.argv.slice(2)
  const run = { name: 'trips', passed: false, after: (work: () => void) => void process.once('exit', work) }
  const place = { folder, mounted: mounted === 'mounted', template, installed, key: Buffer.from(key, 'hex') }
  const { deeds, troubles, lost, told } = await torture(place, random(run), Number(seconds))
  run.passed = true
  console.log(`${troubles} troubles on trips, ${lost} receipts lost: ${JSON.stringify(deeds)}`)
  if (process.env['SECONDS']) console.log(told.join('\n'))
  // What threads would have gone on with.
  process.exit()
}
