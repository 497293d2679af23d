import assert from 'node:assert/strict'
import { test } from 'node:test'
import { list } from '../app/evidence/evidence.ts'
import { user } from '../app/main/fake.ts'
import type { BusinessRecords } from '../app/shared/records.ts'
import { PERMISSIONS } from '../app/shared/rights.ts'
import type { FullState } from '../app/shared/state.ts'
import { takeState } from '../app/shared/state-changes.ts'
import { sampleState } from '../app/ui/sample.fake.ts'
import { authorize } from '../app/rights/authorize.ts'
import { redact } from '../app/rights/redact.ts'
import { preview } from './preview.ts'
import { workingYear } from './working-year.ts'

const open = preview()

/** Presses each kind of button once, on every page and in every dialog that comes, and sends every form as it stands. */
async function pressAll() {
  const LEAVES = new Set(['nav', 'setting-tab', 'lock', 'x-quit', 'close'])
  const pressed = new Set<string>()
  const all = <E extends HTMLElement>(what: string) => [...document.querySelectorAll<E>(what)]
  const turn = () => new Promise(done => setTimeout(done, 5))
  const dialog = () => all('.modalback').at(-1)
  const nameOf = ({ dataset, form }: HTMLButtonElement) => dataset['action'] ?? `send ${form?.dataset['form']}`
  const buttons = (place = dialog() ?? document.querySelector('main')) =>
    [...(place?.querySelectorAll<HTMLButtonElement>('button:not(:disabled):is([data-action], [type="submit"])') ?? [])].filter(
      button => !LEAVES.has(nameOf(button)),
    )

  async function press(button?: HTMLElement | null) {
    button?.click()
    await turn()
    const password = document.querySelector<HTMLInputElement>('.export-auth input')
    if (password) password.value = 'secret'
    password?.form?.requestSubmit()
    await turn()
    // Whatever is asked, the answer is yes.
    document.querySelector<HTMLElement>('.question-back .primary')?.click()
    while (document.querySelector('.question-back')) await turn()
  }
  async function closeAll() {
    for (let left = 9; dialog() && left > 0; left--) await press(dialog()?.querySelector<HTMLElement>('.closebtn'))
  }
  async function explore(reach: () => Promise<unknown>) {
    for (const name of new Set(buttons().map(nameOf))) {
      if (pressed.has(name)) continue
      pressed.add(name)
      const find = () => buttons().find(button => nameOf(button) === name)
      const again = async () => {
        if (!find()) await reach()
        const button = find()
        if (button?.form) button.form.noValidate = true
        await press(button)
      }
      await again()
      if (!dialog()) continue
      await explore(async () => {
        await closeAll()
        await again()
      })
    }
  }

  // Until now it was the Owner's.
  fake.calls.length = 0
  const views = new Set(all('nav [data-view]').map(({ dataset }) => dataset['view']))
  const tabs = () => all('main [data-action="setting-tab"]')
  for (const view of views) {
    for (let tab = 0; tab === 0 || tab < tabs().length; tab++) {
      const reach = async () => {
        await closeAll()
        await press(document.querySelector<HTMLElement>(`nav [data-view="${view}"]`))
        await press(tabs()[tab])
      }
      await reach()
      await explore(reach)
    }
  }
  return fake.calls
}

const people = {
  'a Manager': user('Manager'),
  'an Accountant': user('Accountant'),
  Staff: user('Staff'),
  'whoever may only look': user('Custom', { permissions: PERMISSIONS.filter(right => right.endsWith('.view')) }),
  'whoever only keeps the settings': user('Custom', { permissions: ['settings.manage'] }),
}
for (const [name, who] of Object.entries(people)) {
  test(`${name} is offered nothing that is refused for a missing right`, async () => {
    const page = await open('?mode=full')
    const { data, overview } = workingYear()
    const whole = { ...sampleState(), data: { ...data, access: { version: 2, users: [who] } }, overview } as unknown as FullState
    await page.evaluate(
      state => {
        Object.assign(fake.state, state)
        fake.push('state-changed')
      },
      redact(whole, who, list),
    )
    await page.getByText(`${who.name} · ${who.role}`).waitFor()
    const calls = await page.evaluate(pressAll)
    const refused = calls.flatMap(([name, ...sent]) => {
      const { args } = takeState(sent)
      try {
        authorize(data as unknown as BusinessRecords, who, name, args)
        return []
      } catch (error) {
        return `${name} ${typeof args[0] === 'string' ? args[0] : ''}: ${(error as Error).message}`
      }
    })
    assert.deepEqual([...new Set(refused)], [])
  })
}
