import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { Permission, Role } from '../app/shared/rights.ts'
import { preview } from './preview.ts'

const open = preview()

type People = [name: string, role: Role, active?: boolean][]

async function users(people: People, signedIn: Role = 'Owner') {
  const page = await open()
  await page.evaluate(
    ([people, role]) => {
      const own = { id: 'me', name: 'Me', role, active: true, permissions: [] }
      const others = people.map(([name, role, active = true]) => ({ id: name, name, role, active, permissions: [] as Permission[] }))
      Object.assign(fake.state, { currentUser: { id: 'me', name: 'Me', role }, localUsers: [own, ...others] })
      fake.push('google-start-changed', { opened: true })
    },
    [people, signedIn] as const,
  )
  await page.getByText(`Me · ${signedIn}`).waitFor()
  await page.getByRole('button', { name: 'Users' }).click()
  return page
}

const row = (page: Page, name: string) => page.getByRole('listitem').filter({ has: page.getByText(name, { exact: true }) })

const sent = (page: Page) => page.evaluate(() => fake.calls.findLast(([name]) => name === 'local-user-save')?.[1])

async function confirmWithPassword(page: Page) {
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('dialog').getByRole('textbox').fill('secret')
  await page.keyboard.press('Enter')
}

test('what may be done with a user depends on both roles, and the last Owner stays', async () => {
  const [edit, hand, shut, back] = ['Edit / reset password', 'Transfer ownership', 'Disable access', 'Re-enable access']
  const cases: [signedIn: Role, people: People, buttons: (string | undefined)[][]][] = [
    ['Owner', [['Ann', 'Staff'], ['Ben', 'Admin', false]], [[edit], [edit, hand, shut], [edit, back]]],
    ['Owner', [['Ann', 'Owner']], [[edit], [edit, hand, shut]]],
    ['Admin', [['Ann', 'Owner'], ['Ben', 'Owner'], ['Cat', 'Staff']], [[edit], [], [], [edit, shut]]],
  ] // biome-ignore format: a table
  for (const [signedIn, people, buttons] of cases) {
    const page = await users(people, signedIn)
    const rows = await page.locator('main li').all()
    assert.deepEqual(await Promise.all(rows.map(item => item.locator('.btn').allInnerTexts())), buttons)
  }
})

test('shutting a user out keeps their role and password; if they were changed meanwhile, nothing is sent', async () => {
  const page = await users([['Ann', 'Manager']])
  await page.evaluate(() => {
    fake.answers['local-user-save'] = ({ id, active }) => {
      const localUsers = fake.state.localUsers.map(user => (user.id === id ? { ...user, active: active === true } : user))
      return (fake.state = { ...fake.state, localUsers })
    }
  })
  await row(page, 'Ann').getByRole('button', { name: 'Disable access' }).click()
  await page.getByText('Disable local access for “Ann” in business “Rowan Garden Care”?').waitFor()
  await page.evaluate(() => {
    const [me, ann] = fake.state.localUsers
    if (me && ann) fake.state.localUsers = [me, { ...ann, role: 'Accountant' }]
    fake.push('state-changed')
  })
  await page.getByText('Accountant · Active').waitFor({ state: 'attached' })
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  assert.equal(await sent(page), undefined)

  await row(page, 'Ann').getByRole('button', { name: 'Disable access' }).click()
  await confirmWithPassword(page)
  await page.getByText('Accountant · Disabled').waitFor()
  assert.deepEqual(await sent(page), {
    id: 'Ann',
    name: 'Ann',
    role: 'Accountant',
    permissions: [],
    active: false,
    actorPassword: 'secret',
  })
})

test('a user with chosen rights is added by keyboard; a refusal leaves the form as it was filled in', async () => {
  const page = await users([])
  await page.evaluate(() => {
    fake.answers['local-user-save'] = ({ name }) => {
      if (name === 'Me') throw new Error('Use a unique name and valid role.')
      return fake.state
    }
  })
  await page.getByRole('button', { name: 'Add user' }).press('Enter')
  await page.keyboard.type('Me')
  await page.getByLabel('Role').selectOption('Custom')
  await page.getByLabel('View jobs').check()
  await page.getByLabel('notes.manage').check()
  await page.getByLabel('Password (4+').fill('four')
  const save = async () => {
    await page.getByLabel('Login name').press('Enter')
    await page.locator('.export-auth').getByRole('textbox').fill('secret')
    await page.keyboard.press('Enter')
  }
  await save()
  await page.getByText('Use a unique name and valid role.').waitFor()
  await page.keyboard.press('Control+a')
  await page.keyboard.type('Dee')
  await save()
  await page.getByLabel('Login name').waitFor({ state: 'detached' })
  assert.deepEqual(await sent(page), {
    id: '',
    name: 'Dee',
    role: 'Custom',
    password: 'four',
    permissions: ['jobs.view', 'notes.manage'],
    active: true,
    actorPassword: 'secret',
  })
})
