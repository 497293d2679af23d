import assert from 'node:assert/strict'
import { test } from 'node:test'
import axe from 'axe-core'
import { languageNames, languages } from '../app/shared/languages.ts'
import { supportAddress, website } from '../app/shared/product.ts'
import { PLACEHOLDERS } from '../app/shared/records/email.ts'
import { welshNames } from '../app/shared/dates.ts'
import { presets } from '../app/ui/documents/work-presets.ts'
import { preview } from './preview.ts'
import { workingYear } from './working-year.ts'

declare global {
  /** In the page. */
  var checker: typeof axe
}

const open = preview()

/** What reads the same in every language. Descriptions of work go onto customer documents, which are English. */
const NAMES = [
  'ZRN Pane',
  new URL(website).host,
  supportAddress,
  'Europe/London',
  'GOV.UK / HMRC',
  'Segoe UI',
  'Verdana',
  'Georgia',
  // Keys of a calculator
  'AC',
  'MC',
  'MR',
  'INV',
  'NI',
  'px',
  'Gmail',
  'Yahoo',
  'SMTP',
  'smtp.example.com',
  '465 · TLS',
  '587 · STARTTLS',
]
const SAME = [
  ...NAMES,
  ...PLACEHOLDERS.map(name => `{${name}}`),
  ...Object.values(languageNames),
  ...Object.values(presets).flat(),
  ...welshNames.values(),
]

/**
 * Runs in the page. Puts every translation into brackets, then presses every button and tries every choice that it finds, on
 * each screen and in each dialog that this opens. Answers the texts without brackets that are no record's value, the buttons and
 * choices that it saw and found no way back to, and what stands in the way of those who hear the page or have no mouse.
 */
async function walk({
  same,
  checks,
}: {
  same: string[]
  checks: boolean
}): Promise<{ places: string[]; missing: string[]; lost: string[]; barriers: string[] }> {
  const table = ZRNTranslations ?? {}
  for (const [en, row] of Object.entries(table)) table[en] = { ...row, cy: `⟦${en.replace(/ @[a-z ]+$/, '')}⟧` }

  // The first user is called as their role, which has a translation.
  const first = JSON.parse(JSON.stringify({ state: fake.state, boot: fake.boot }).replaceAll('"name":"Owner"', '"name":"Ann Rowan"')) as {
    state: typeof fake.state
    boot: typeof fake.boot
  }
  const gaps = ['companyName', 'clientAddress'].map(code => ({ code, rule: 'sellerName', target: 'company', field: 'name' }) as const)
  const readiness = { documentId: first.state.data.documents[0]?.id, required: gaps, optional: gaps, canContinue: true }
  const answers: object = {
    'business-create': () => fake.boot,
    'receipt-content': () => ({ type: 'image/png', data: '', name: 'receipt.png' }),
    'business-switch': () => fake.boot,
    'document-readiness': () => readiness,
    'history-page': () => ({ total: 1, offset: 0, limit: 50, rows: [{ at: '', action: '1', actor: {}, entityId: '' }], users: [] }),
    'document-archive-export': () => 2,
    'document-delete-preview': (asked: object) => ({ ...asked, count: 1, issuedCount: 1, linkedProposalCount: 1, items: [] }),
    'business-transition-preview': () => ({ businessType: 'sole', archiveSource: true, clients: 1, services: 1 }),
    ...Object.fromEntries(
      ['document-delete-confirm', 'history-clear-view', 'business-transition-confirm'].map(name => [name, () => ({ state: fake.state })]),
    ),
    'usb-prepare': () => ({ state: fake.state }),
    'legal-texts': () => ({ version: '1', documents: [{ file: 'TERMS.txt', text: 'TERMS.txt' }] }),
    ...fake.answers,
  }
  fake.answers = new Proxy(answers, {
    get: (all, name) => {
      const answer = Reflect.get(all, name) as ((...given: unknown[]) => unknown) | undefined
      if (!answer) return () => fake.state
      return async (...given: unknown[]) => {
        const value = await answer(...given)
        // What an answer holds beside the state is data, too.
        if (typeof value === 'object' && value !== null && !('emailSession' in value)) learn({ ...value, state: undefined })
        return value
      }
    },
  })

  // What the page does a moment later it does at once. Only messages keep their time.
  const later = setTimeout
  window.setTimeout = ((work: () => void, wait = 0, ...given: unknown[]) =>
    later(work, wait > 1000 ? wait : 0, ...given)) as typeof setTimeout
  /** A timer set by a timer waits for 4 ms; one that a message sets doesn't. */
  const { port1, port2 } = new MessageChannel()
  port1.start()
  const turn = () =>
    new Promise(done => {
      port1.addEventListener('message', () => later(done), { once: true })
      port2.postMessage(null)
    })
  const settled = async () => {
    do await turn()
    while (document.querySelector('.busy') && !document.querySelector('.question-back, dialog[open]'))
  }

  async function begin() {
    // The question for the password outlives its session.
    document.querySelector<HTMLElement>('dialog[open] button[type="button"]')?.click()
    fake.state = structuredClone(first.state)
    fake.boot = { ...structuredClone(first.boot), sessionOpen: false }
    fake.push('session-locked')
    await settled()
    const password = document.querySelector<HTMLInputElement>('[name="password"]')
    if (!first.boot.sessionOpen || !password) return
    password.value = 'correct horse'
    password.form?.requestSubmit()
    await settled()
  }

  /** The topmost thing that is open over the page. */
  const layer = () => {
    const layers = ['.question-back', 'dialog[open]', '#contextPopover', '#modalroot .modal']
    return layers.map(selector => document.querySelector(selector)).find(Boolean)
  }
  /** By its title, whatever number the record there has. */
  const place = () =>
    (layer() ? [layer()?.querySelector('h2')] : [...document.querySelectorAll('main :is(h1, .tabs [aria-pressed="true"])')])
      .map(heading => heading?.textContent.trim().replaceAll(/\d+/g, '0'))
      .join(' › ')

  // ---- What can be done there

  const TODO = '[data-action], button[type="submit"], select:not([name="language"]), input[type="search"]'
  const LEFT_OUT = ['lock', 'login-language', 'x-quit', 'nav117-toggle', 'nav117-close']
  /** Of a list's rows, one stands for all in its state. */
  const nameOf = (element: HTMLElement) => {
    const { id: _, ...data } = element.dataset
    const state = element.closest('tr, li')?.querySelector('.pill')?.textContent
    const text = element.matches('select, [type="submit"]') && element.textContent
    return JSON.stringify([element.localName, element.getAttribute('name'), element.closest('form')?.dataset['form'], data, state, text])
  }
  const steps = () =>
    new Map(
      [...(layer() ?? document).querySelectorAll<HTMLElement>(TODO)]
        .filter(element => !element.matches(':disabled') && !LEFT_OUT.includes(element.dataset['action'] ?? ''))
        .map(element => [nameOf(element), element]),
    )

  /** Presses a button, fills in what its form still lacks, and says yes to what the program asks then. */
  async function press(button: HTMLElement, questions = 4) {
    button.click()
    await settled()
    // The form has said what it lacks.
    look()
    const fields = button.isConnected && button instanceof HTMLButtonElement && button.type === 'submit' ? button.form?.elements : null
    const empty = [...((fields ?? []) as Iterable<HTMLInputElement>)].filter(field => field.validity?.valueMissing)
    for (const field of empty) {
      if (field.type === 'checkbox') field.checked = true
      else field.value = { date: '2026-10-15', email: 'office@example.com' }[field.type] ?? '1'
    }
    if (empty.length > 0) {
      button.click()
      await settled()
      look()
    }
    const answer = document.querySelector<HTMLElement>('.question-back .primary, dialog[open] [type="submit"]')
    if (answer && questions > 0) await press(answer, questions - 1)
  }

  /** Tries the choices one after another. The one that stays is another than before. */
  async function choose({ name, length, selectedIndex }: HTMLSelectElement) {
    const last = length - 1
    for (const choice of [...Array.from({ length: Math.min(last, 10) }).keys(), selectedIndex === last ? 0 : last]) {
      const select = [...steps().values()].find(element => element instanceof HTMLSelectElement && element.name === name)
      if (!select) return
      Object.assign(select, { selectedIndex: choice })
      select.dispatchEvent(new Event('change', { bubbles: true }))
      await settled()
      look()
    }
  }

  async function take(step?: HTMLElement) {
    if (step instanceof HTMLSelectElement) await choose(step)
    else if (step instanceof HTMLInputElement) {
      step.value = step.value ? '' : 'no such record'
      step.dispatchEvent(new Event('input', { bubbles: true }))
      await settled()
      look()
    } else if (step) await press(step)
  }

  // ---- What stands there

  const isWord = (text: string) => /\p{L}{2}/u.test(text)
  const values = new Set(same)
  /** Marks such as `active` are no texts, and what the program writes into records itself has to be translated. */
  function remember(value: unknown) {
    if (typeof value === 'string') {
      if (!isWord(value) || /^[a-z]+$/.test(value) || Object.hasOwn(table, value)) return
      // An address may stand in one line, and a file without its folder.
      for (const shown of [value, value.replaceAll('\n', ', '), /[^/]+\.\w+$/.exec(value)?.[0]]) if (shown) values.add(shown.trim())
    } else if (typeof value === 'object' && value !== null) {
      for (const member of Object.values(value)) remember(member)
    }
  }
  let known: string[] = []
  function learn(value: unknown) {
    const before = values.size
    remember(value)
    if (values.size > before) known = [...values].toSorted((a, b) => b.length - a.length)
  }
  learn([first, 'TERMS.txt'])

  const seen = new Set<string>()
  const missing: string[] = []
  const ATTRIBUTES = ['title', 'aria-label', 'placeholder', 'alt']
  function look() {
    const texts: (string | null)[] = []
    const nodes = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
    while (nodes.nextNode()) {
      const node = nodes.currentNode
      if (node instanceof Element) texts.push(...ATTRIBUTES.map(name => node.getAttribute(name)))
      else if (!node.parentElement?.closest('script, style, svg, pre, #liveClock')) texts.push(node.textContent)
    }
    for (const text of texts) {
      if (!text || seen.has(text)) continue
      seen.add(text)
      let left = text
      for (const value of known) left = left.replaceAll(value, '')
      for (let before = ''; before !== left; ) {
        before = left
        left = left.replaceAll(/⟦[^⟦⟧]*⟧/g, '')
      }
      // Codes of failures, ends of ids, and hours as the browser writes them
      left = left.replaceAll(/\[[A-Z_]+\]|#\w+|\d awr\b/g, '')
      if (isWord(left)) missing.push(`${place()}: ${text.trim()}`)
    }
  }

  const heard = new Set<string>()
  const barriers: string[] = []
  /** Looks at each page and dialog once; on the locked screen not at what comes after it. */
  async function listen() {
    const where = place()
    const isMeant = (document.querySelector('.shell') !== null) === first.boot.sessionOpen
    if (!checks || !isMeant || heard.has(where)) return
    heard.add(where)
    const { violations } = await checker.run(layer() ?? document, {
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
      resultTypes: ['violations'],
      // The first takes most of the time, and how well texts can be read is measured where the themes are tested. What scrolls is reached
      // by the Tab key: the browser sees to that.
      rules: { 'color-contrast': { enabled: false }, 'scrollable-region-focusable': { enabled: false } },
      preload: false,
    })
    for (const { id, nodes } of violations) barriers.push(...nodes.map(({ html }) => `${where}: ${id}: ${html.slice(0, 200)}`))
  }

  // ---- The walk: always to the nearest thing that wasn't tried yet

  /** A page or dialog that offers something else than before is another place. */
  interface Place {
    todo: string[]
    /** Where each step has led from here. */
    leads: Map<string, Set<Place>>
  }
  const places = new Map<string, Place>()
  const names = new Set<string>()
  /** Where each step has led from anywhere. */
  const leads = new Map<string, Set<Place>>()
  const tried = new Set<string>()
  let here: Place = { todo: [], leads: new Map() }
  function arrive() {
    const where = place()
    // In a dialog, what may end it comes last.
    const rank = (step: string) => (step.startsWith('["select"') ? 0 : step.includes('"close"') ? 2 : 1)
    const found = layer() ? [...steps()].toSorted(([a], [b]) => rank(a) - rank(b)) : [...steps()]
    // What stands in the frame does the same on every page.
    const todo = found.map(([step, element]) => JSON.stringify(layer() || element.closest('main') ? [step, where] : [step]))
    const counts = (document.querySelector('.shell') !== null) === first.boot.sessionOpen
    if (counts) names.add(where)
    const key = JSON.stringify([where, todo])
    here = places.get(key) ?? { todo: counts ? todo : [], leads: new Map() }
    places.set(key, here)
  }

  /** The nearest thing that wasn't tried yet: its first step, and where that should lead. */
  function nearest(): { step: string; to?: Place } | undefined {
    const ways = new Map<Place, { step: string; to: Place } | null>([[here, null]])
    for (const [from, way] of ways) {
      const untried = from.todo.find(step => !tried.has(step))
      if (untried) return way ?? { step: untried }
      for (const step of from.todo) {
        for (const to of from.leads.get(step) ?? leads.get(step) ?? []) if (!ways.has(to)) ways.set(to, way ?? { step, to })
      }
    }
    return undefined
  }

  async function go({ step, to }: { step: string; to?: Place }) {
    const from = here
    tried.add(step)
    await take(steps().get((JSON.parse(step) as [string])[0]))
    await listen()
    arrive()
    const led = from.leads.get(step) ?? new Set(leads.get(step))
    if (to && to !== here) led.delete(to)
    from.leads.set(step, led.add(here))
    leads.set(step, (leads.get(step) ?? new Set()).add(here))
  }

  /** Steps since something new was tried. */
  let inVain = 0
  for (let fresh = false; ; ) {
    const next = inVain < 50 ? nearest() : undefined
    if (next) {
      inVain = next.to ? inVain + 1 : 0
      if (!next.to) fresh = false
      await go(next)
    } else if (fresh) break
    else {
      await begin()
      await listen()
      look()
      arrive()
      fresh = true
      inVain = 0
    }
  }
  /** The same button or choice, whatever the records there. */
  const kindOf = (step: string) => JSON.stringify((JSON.parse((JSON.parse(step) as [string])[0]) as unknown[]).slice(0, 4))
  const pressed = new Set([...tried].map(kindOf))
  const lost = new Set([...places.values()].flatMap(({ todo }) => todo.map(kindOf).filter(kind => !pressed.has(kind))))
  return { places: [...names], missing, lost: [...lost], barriers }
}

/** Runs in the page: puts more records beside those of the sample. */
function add(more: object) {
  const data: object = fake.state.data
  for (const [name, value] of Object.entries(more)) {
    const own: unknown = Reflect.get(data, name)
    if (Array.isArray(own)) own.push(...(value as unknown[]))
    else if (own === undefined || name === 'actionCentre') Reflect.set(data, name, value)
  }
}

test('every text on every screen is translated, and every screen can be heard and used without a mouse', { timeout: 600_000 }, async () => {
  const { data } = workingYear()
  const starts = ['?mode=full&old&import', '?empty', '?new', '?locked']
  const pages = []
  // Once the walks have begun, a page has to wait long until it is loaded.
  for (const start of starts) pages.push(await open(`${start}&language=${languages.at(-1)}`, { beside: true }))
  const walks = pages.map(async (page, i) => {
    const start = starts[i]
    if (start === '?empty') {
      await page.evaluate(() => void Object.assign(fake.state, { recoveryPending: true, legal: { version: '1', accepted: false } }))
    }
    if (start === '?mode=full&old&import') await page.evaluate(add, data)
    await page.evaluate(`${axe.source}; globalThis.checker = axe`)
    const { places, missing, lost, barriers } = await page.evaluate(walk, { same: SAME, checks: start !== '?empty' })
    assert.ok(places.length > 1, start)
    return [...missing, ...barriers, ...lost.map(step => `no way back to ${step}`)]
  })
  assert.deepEqual((await Promise.all(walks)).flat(), [])
})
