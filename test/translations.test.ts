import assert from 'node:assert/strict'
import { test } from 'node:test'
import { languageNames, languages } from '../app/shared/languages.ts'
import { supportAddress, website } from '../app/shared/product.ts'
import { PLACEHOLDERS } from '../app/shared/records/email.ts'
import { welshNames } from '../app/ui/common/dates.ts'
import { presets } from '../app/ui/documents/work-presets.ts'
import { preview } from './preview.ts'
import { workingYear } from './working-year.ts'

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
  'UTC',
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
 * each screen and in each dialog that this opens. Answers the texts without brackets that are no record's value.
 */
async function walk(same: string[]): Promise<{ places: string[]; missing: string[] }> {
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

  const settled = async () => {
    do await new Promise(done => setTimeout(done, 10))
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
  const place = () =>
    [...(layer()?.querySelectorAll('h2, #questionText') ?? document.querySelectorAll('main :is(h1, .tabs [aria-pressed="true"])'))]
      .map(heading => heading.textContent.trim())
      .join(' › ')

  // ---- What can be done there

  const TODO = '[data-action], [data-exit-choice], button[type="submit"], select, input[type="search"]'
  const LEFT_OUT = ['lock', 'login-language', 'x-quit', 'nav117-toggle', 'nav117-close']
  /** Of a list's rows, one stands for all in its state. */
  const nameOf = (element: HTMLElement) => {
    const { id: _, ...data } = element.dataset
    const state = element.closest('tr, li')?.querySelector('.pill')?.textContent
    return JSON.stringify([element.localName, element.getAttribute('name'), element.closest('form')?.dataset['form'], data, state])
  }
  const steps = () =>
    new Map(
      [...(layer() ?? document).querySelectorAll<HTMLElement>(TODO)]
        .filter(element => !element.matches(':disabled') && !LEFT_OUT.includes(element.dataset['action'] ?? ''))
        .map(element => [nameOf(element), element]),
    )

  async function take(name: string) {
    const step = steps().get(name)
    if (step instanceof HTMLSelectElement) {
      step.selectedIndex = step.options.length - 1
      step.dispatchEvent(new Event('change', { bubbles: true }))
    } else if (step instanceof HTMLInputElement) {
      step.value = 'no such record'
      step.dispatchEvent(new Event('input', { bubbles: true }))
    } else {
      step?.click()
      await settled()
      // The form has said what it lacks.
      look()
      const fields = step?.isConnected && step instanceof HTMLButtonElement && step.type === 'submit' ? step.form?.elements : null
      const empty = [...((fields ?? []) as Iterable<HTMLInputElement>)].filter(field => field.validity?.valueMissing)
      for (const field of empty) {
        if (field.type === 'checkbox') field.checked = true
        else field.value = { date: '2026-10-15', email: 'office@example.com' }[field.type] ?? '1'
      }
      if (empty.length > 0) step?.click()
    }
    await settled()
    look()
  }

  // ---- What stands there

  const isWord = (text: string) => /\p{L}{2}/u.test(text)
  const values = new Set(same)
  /** Marks such as `active` are no texts, and what the program writes into records itself has to be translated. */
  function remember(value: unknown) {
    if (typeof value === 'string') {
      if (isWord(value) && !/^[a-z]+$/.test(value) && !Object.hasOwn(table, value)) values.add(value.trim())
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
      if (isWord(left)) missing.push(`${place()}: ${text.trim()}`)
    }
  }

  // ---- The walk: to each place by the way on which it was found

  await begin()
  look()
  const ways = new Map<string, { where: string; way: string[]; todo: string[] }>()
  const taken = new Set<string>()
  /** A place that offers something else than before is another one. */
  function arrive(way: string[]) {
    const where = place()
    // What stands in the frame does the same on every page.
    const todo = [...steps()].map(([step, element]) => (layer() || element.closest('main') ? [where, step] : [step]))
    const isOpen = document.querySelector('.shell') !== null
    const key = JSON.stringify([where, todo])
    if (isOpen === first.boot.sessionOpen && !ways.has(key)) ways.set(key, { where, way, todo: todo.map(step => step.join(' ')) })
    return key
  }
  let here = arrive([])
  for (const [there, { way, todo }] of ways) {
    for (const once of todo) {
      if (taken.has(once)) continue
      taken.add(once)
      if (here !== there) {
        await begin()
        for (const step of way) await take(step)
      }
      const step = once.slice(once.indexOf('["'))
      await take(step)
      here = arrive([...way, step])
    }
  }
  return { places: [...new Set([...ways.values()].map(({ where }) => where))], missing }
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

test('every text on every screen is translated', { timeout: 400_000 }, async () => {
  const { data } = workingYear()
  const starts = ['?mode=full&old', '?empty', '?new', '?locked'].map(async start => {
    const page = await open(`${start}&language=${languages.at(-1)}`, { beside: true })
    if (start === '?empty') {
      await page.evaluate(() => void Object.assign(fake.state, { recoveryPending: true, legal: { version: '1', accepted: false } }))
    }
    if (start === '?mode=full&old') await page.evaluate(add, data)
    const { places, missing } = await page.evaluate(walk, SAME)
    assert.ok(places.length > 1, start)
    return missing
  })
  assert.deepEqual((await Promise.all(starts)).flat(), [])
})
