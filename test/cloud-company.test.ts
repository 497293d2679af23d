// The pages of a company that is kept at the account service, and that nobody else sees anything of them.
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type { TeamAction } from '../app/shared/cloud.ts'
import { answerReview, asked, happens, press, preview, runAction } from './preview.ts'

const open = preview()
const to = (page: Page, view: string) => runAction(page, 'nav', { view })
const teamCalls = async (page: Page) => (await asked<{ action: TeamAction; input: object }>(page, 'company-team')).map(Object.values)

test('a release without cloud companies shows and asks nothing of them', async () => {
  const page = await open()
  await to(page, 'storage')
  assert.doesNotMatch(await page.locator('main').innerText(), /cloud|sync/i)
  assert.equal(await page.locator('[data-view="access"]').count(), 0)
  await to(page, 'help')
  assert.equal(await page.locator('[data-topic="team-access"]').count(), 0)
  assert.doesNotMatch(await page.locator('main').evaluate(main => main.textContent ?? ''), /cloud/i)
  assert.deepEqual(await asked(page, 'cloud-storage-status'), [])
  assert.deepEqual(await asked(page, 'google-start-status'), [])
})

test('the Owner sees who is in, reads whose code it is, and lets him in after a tick', async () => {
  const page = await open('?cloud')
  await to(page, 'access')
  await page.getByRole('rowheader', { name: 'megan.price@post.example' }).waitFor()
  await page.getByLabel('Access request code').fill(' 7kqm r3xd 94hb wz2f')
  await page.keyboard.press('Enter')
  await page.getByText('sam.okafor@post.example').waitFor()
  await press(page, 'Confirm invitation')
  assert.deepEqual((await teamCalls(page)).at(-1), ['review', { code: 'TEAM-7KQM-R3XD-94HB-WZ2F' }], 'not without the tick')
  await page.locator('[data-form="team-invite"] [name="confirm"]').check()
  await press(page, 'Confirm invitation')
  await page.getByText('Server action confirmed.').waitFor()
  assert.deepEqual((await teamCalls(page)).slice(-2), [
    ['invite', { confirm: true, code: 'TEAM-7KQM-R3XD-94HB-WZ2F', review: 'r1' }],
    ['members', {}],
  ])
  // What was read of one company says nothing in another panel.
  await press(page, 'Join another company')
  assert.equal(await page.getByText('sam.okafor@post.example').count(), 0)
})

test('whoever joins hands over a code, sees the invitation come, and opens the company', async () => {
  const page = await open('?cloud')
  await to(page, 'access')
  await press(page, 'Join another company')
  await page.getByText('Harper & Daughters Ltd').waitFor()
  await page.evaluate(() => {
    const answer = fake.answers['company-team']
    fake.answers['company-team'] = given => {
      if (given.action === 'request' && Object.hasOwn(given.input ?? {}, 'format')) {
        throw Object.assign(new Error('old'), { code: 'ACCOUNT114_REQUEST' })
      }
      return answer?.(given) as never
    }
  })
  await page.locator('[data-form="team-request"] [name="confirm"]').check()
  await press(page, 'Create access request')
  await page.locator('[data-team-code]').waitFor()
  await press(page, 'Decline')
  assert.ok(!(await teamCalls(page)).some(([action]) => action === 'decline'), 'not without the tick')
  await page.locator('[data-form="team-accept"] [name="confirm"]').check()
  await press(page, 'Accept invitation')
  await page.getByRole('button', { name: 'Open company: Harper & Daughters Ltd' }).waitFor()
})

test('an Admin whose access was revoked can read, and is told why', async () => {
  const page = await open('?cloud')
  await page.evaluate(() => {
    Object.assign(fake.state.currentUser, { role: 'Admin' })
    fake.state.teamStatus = { allowed: false, kind: 'team-online', reason: 'revoked', message: '' }
    fake.push('state-changed')
  })
  await press(page, 'Open team access')
  await page
    .getByText(/Company access has been revoked/)
    .first()
    .waitFor()
  await to(page, 'documents')
  assert.equal(await page.getByRole('button', { name: 'New invoice' }).count(), 0)
})

test('an Admin whose clock is wrong is told to look at it', async () => {
  const page = await open('?cloud')
  await page.evaluate(() => {
    Object.assign(fake.state.currentUser, { role: 'Admin' })
    fake.answers['company-team'] = () => {
      throw Object.assign(new Error(''), { code: 'TEAM_RESPONSE' })
    }
    fake.push('state-changed')
  })
  await to(page, 'access')
  await press(page, 'Check team access')
  await page.getByText('Check that the date and time of this computer are right.').waitFor()
})

test('whoever can’t get at the account reads why, with the way to Help beside it', async () => {
  const page = await open('?cloud')
  await page.evaluate(() => {
    fake.state.cloudAccount = null
    fake.answers['google-start-status'] = () => {
      throw Object.assign(new Error(''), { code: 'GOOGLE_SESSION_CORRUPT' })
    }
    fake.push('state-changed')
  })
  for (const view of ['access', 'google-account']) {
    await to(page, view)
    const reason = page.getByRole('alert').filter({ hasText: 'Windows could not open the protected Google credentials.' })
    await reason.getByRole('button', { name: 'Help' }).click()
    await page.getByText('Save safe diagnostic report').waitFor()
  }
})

test('storage shows what is left, and a refused answer leaves no figures standing', async () => {
  const page = await open('?cloud')
  await to(page, 'storage')
  await page.getByText('242 MiB').waitFor()
  assert.match(await page.locator('main').innerText(), /reached 95%[\s\S]*4\.55 GiB/)
  assert.equal(await page.getByText('Clean up this company’s cloud storage').count(), 0, 'the live service clears out nothing')
  await to(page, 'help')
  await to(page, 'storage')
  await page.getByRole('button', { name: 'Refresh storage' }).waitFor()
  assert.equal((await asked(page, 'cloud-storage-status')).length, 2, 'whoever comes back sees how it is by now')
  await page.evaluate(() => {
    const answer = fake.answers['cloud-storage-status']
    fake.answers['cloud-storage-status'] = async () => Object.assign((await answer?.()) ?? ({} as never), { usedBytes: 0 })
  })
  await press(page, 'Refresh storage')
  await page.getByText('Could not check storage usage. Try again.').waitFor()
  assert.equal(await page.getByText('242 MiB').count(), 0)
})

test('an item is deleted for good only after a question, as it was just looked at', async () => {
  const page = await open('?cloud=test')
  await to(page, 'storage')
  await press(page, 'Review original files')
  await press(page, 'Delete permanently')
  const question = page.getByRole('dialog').or(page.getByRole('alertdialog'))
  await question.getByText(/Permanently remove 6\.31 MiB/).waitFor()
  const checks = async () => (await asked(page, 'cloud-storage-status')).length
  const before = await checks()
  await page.keyboard.press('Escape')
  await question.waitFor({ state: 'detached' })
  assert.deepEqual([await asked(page, 'cloud-cleanup-run'), await checks()], [[], before])
  await press(page, 'Delete permanently')
  await question.getByRole('button', { name: 'Delete permanently' }).click()
  await page.getByText('6.31 MiB removed from the cloud allowance.').waitFor()
  const [sent] = await asked<{ action: string; id: string }>(page, 'cloud-cleanup-run')
  assert.deepEqual([sent?.action, sent?.id.slice(0, 12)], ['purge', '16fd2706e8ba'])

  // What went well before isn't said beside what fails now.
  await page.evaluate(() => {
    fake.answers['cloud-cleanup-review'] = () => {
      throw new Error('unreachable')
    }
  })
  await press(page, 'Review old versions')
  await page.getByText('Cloud cleanup could not complete').waitFor()
  assert.equal(await page.getByText('removed from the cloud allowance').count(), 0)
})

test('after a conflict somebody sees both versions before one of them gives way', async () => {
  const page = await open('?cloud=conflict')
  await page.evaluate(() => {
    Object.assign(fake.state, { gmailConnected: true })
    fake.push('state-changed')
  })
  await to(page, 'email')
  await page.getByText('Emails wait until the cloud records are up to date').waitFor()
  await press(page, 'Sync conflict · local changes kept')
  await press(page, 'Review cloud conflict')
  const dialog = page.getByRole('dialog')
  assert.match(await dialog.innerText(), /Invoices\s+214\s+212[\s\S]*INV-00213\s+This computer only/)
  await page.keyboard.press('Enter')
  assert.deepEqual(await asked(page, 'cloud-conflict-resolve'), [], 'not without the tick')
  await dialog.getByRole('checkbox').check()
  await dialog.getByRole('button', { name: 'Keep a verified local backup and load this cloud copy' }).click()
  await page.getByText('Cloud records up to date').first().waitFor()
  await page.getByText('choose “Open records on this computer”', { exact: false }).waitFor()
  const [sent] = await asked<{ review: { revision: number } }>(page, 'cloud-conflict-resolve')
  assert.equal(sent?.review.revision, 9)

  // The service has an older version than it had.
  await page.evaluate(() => {
    const { cloudStatus } = fake.state
    if (cloudStatus) fake.push('cloud-sync-changed', { ...cloudStatus, status: 'conflict', error: 'SYNC_SERVER_ROLLBACK' })
  })
  await page.getByText('Contact support before replacing anything.', { exact: false }).waitFor()
  assert.equal(await page.getByRole('button', { name: 'Review cloud conflict' }).count(), 0)
})

test('whoever puts a business online signs in first, and then reads what goes', async () => {
  // Somebody who has only opened his own records with Google is known, but the service wasn't asked about companies yet.
  for (const [isKnown, step] of [
    [false, 'google-start-sign-in'],
    [true, 'google-start-resume'],
  ] as const) {
    const page = await open('?cloud')
    await page.evaluate(
      ([isKnown, step]) => {
        const { cloudAccount: signedIn } = fake.state
        fake.state.workspace.storage.cloudLinked = false
        fake.state.cloudAccount = isKnown && signedIn ? { ...signedIn, cloudSync: false, canCreate: false, teamAccess: false } : null
        fake.answers[step] = () => {
          fake.state.cloudAccount = signedIn
          setTimeout(() => fake.push('google-start-changed', signedIn as never), 20)
          return signedIn as never
        }
        fake.push('state-changed')
      },
      [isKnown, step] as const,
    )
    await page.getByText('Local records · Cloud connection is optional').waitFor()
    await to(page, 'google-account')
    await press(page, 'Connect this business to Cloud')
    const dialog = page.getByRole('dialog')
    await dialog.getByText('not into your Google Drive', { exact: false }).waitFor()
    assert.deepEqual(await asked(page, 'cloud-publish'), [])
    if (!isKnown) continue

    // Receipts of years take hours, in which work goes on.
    await page.evaluate(() => {
      fake.answers['cloud-publish'] = () =>
        new Promise((_, reject) => addEventListener('full', () => reject(Object.assign(new Error('full'), { code: 'SYNC_QUOTA' }))))
    })
    await dialog.getByRole('checkbox').check()
    await press(page, 'Verify backup and connect')
    await page.getByText('You can go on working', { exact: false }).waitFor()
    await to(page, 'clients')
    assert.equal(await page.locator('main h1').innerText(), 'Your clients')
    await happens(page, 'full')
    await page.getByText('The server storage limit was reached.', { exact: false }).waitFor()
    await to(page, 'google-account')
    await page.locator('main').getByText('The server storage limit was reached.', { exact: false }).waitFor()
    await page.getByRole('button', { name: 'Connect this business to Cloud' }).waitFor()
  }
})

test('an Owner begins to put his business online from any page, and nobody else is offered it', async () => {
  const page = await open('?google')
  await page.setViewportSize({ width: 1600, height: 868 })
  await page.evaluate(() => {
    fake.answers['connection-mode-set'] = ({ offline }) => {
      fake.state.data.preferences.offline = offline
      return fake.state
    }
  })
  await press(page, 'Make available online')
  const dialog = page.getByRole('alertdialog')
  await dialog.getByText('Turn on internet access to connect this business?').waitFor()
  assert.deepEqual(await asked(page, 'google-start-sign-in'), [])
  await dialog.getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('heading', { name: 'Google & Gmail' }).waitFor()
  await page.waitForFunction(() => fake.calls.some(([name]) => name === 'google-start-sign-in'))
  const shortcut = page.getByRole('button', { name: 'Make available online' })
  assert.equal(await shortcut.count(), 0, 'its own button stands there')
  await to(page, 'clients')
  await shortcut.waitFor()
  await page.evaluate(() => {
    fake.state.currentUser.role = 'Admin'
    fake.push('state-changed')
  })
  await shortcut.waitFor({ state: 'detached' })
})

test('whoever can’t issue an invoice because the business is on its way to the cloud gets out of that from there', async () => {
  const page = await open('?cloud=on-its-way')
  // Also with a version that offers no cloud any more.
  await page.evaluate(() => {
    fake.state.googleWelcome = false
    fake.push('state-changed')
  })
  await answerReview(page)
  const id = await page.evaluate(() => fake.state.data.documents.find(({ issued }) => !issued)?.id ?? '')
  await runAction(page, 'issue', { id })
  const dialog = page.getByRole('dialog')
  await dialog.getByText('Until that is clear, it issues no invoices.', { exact: false }).waitFor()
  await dialog.getByRole('button', { name: 'Google sign-in' }).click()
  await press(page, 'Keep on this computer')
  await dialog.getByText('Next invoice: INV-10215', { exact: false }).waitFor()
  await dialog.getByRole('button', { name: 'Keep on this computer' }).click()
  await dialog.waitFor({ state: 'detached' })
  assert.deepEqual(await asked(page, 'cloud-publish-end'), [{ token: 't1' }])
  assert.equal(await page.getByText('On its way to the cloud').count(), 0)
})

test('where companies are kept in the cloud, help tells how they are shared', async () => {
  const page = await open('?cloud')
  await to(page, 'help')
  await page.locator('[data-topic="team-access"] summary').click()
  await page.locator('[data-topic="team-access"] [data-action="nav"]').click()
  assert.equal(await page.locator('main h1').innerText(), 'Access')
})

test('what somebody else has changed meanwhile is not undone by an open form without a question', async () => {
  const page = await open('?cloud')
  const id = await page.evaluate(() => fake.state.data.clients[0]?.id ?? '')
  await runAction(page, 'edit-client', { id })
  const phone = page.locator('#modalroot [name="phone"]')
  await phone.fill('01632 960002')
  await page.evaluate(() => {
    const [client] = fake.state.data.clients
    if (client) client.address = '9 Other Street'
    fake.push('state-changed')
  })
  await page.getByText('Someone has since changed this.').waitFor()
  await phone.press('Enter')
  await page.getByText('your version replaces theirs', { exact: false }).waitFor()
  assert.deepEqual(await asked(page, 'record-change'), [])
  await page.keyboard.press('Escape')
  assert.equal(await phone.inputValue(), '01632 960002', 'it can still be copied')

  // What has become of a letter, the program notes by itself.
  await open('?cloud')
  await to(page, 'documents')
  const issued = await page.evaluate(() => fake.state.data.documents.find(({ issued, sentAt }) => issued && !sentAt)?.id ?? '')
  await runAction(page, 'x-correct-document', { id: issued })
  await page.evaluate(id => {
    for (const document of fake.state.data.documents) {
      if (document.id === id) document.sentAt = '2026-10-26T10:00:00.000Z'
      else document.number = 'ANOTHER'
    }
    fake.push('state-changed')
  }, issued)
  await page.locator('main').getByText('ANOTHER').first().waitFor()
  assert.equal(await page.getByText('since changed this').count(), 0)

  // An invoice, and once with another dialog over it just then.
  for (const isCovered of [false, true]) {
    await open('?cloud')
    await to(page, 'documents')
    const id = await page.evaluate(() => fake.state.data.documents.find(({ issued }) => !issued)?.id ?? '')
    await runAction(page, 'edit-document', { id })
    if (isCovered) await runAction(page, 'x-editor-sections')
    await page.evaluate(id => {
      const document = fake.state.data.documents.find(document => document.id === id)
      if (document) document.client.name = 'Somebody Else'
      fake.push('state-changed')
    }, id)
    await page.locator('main').getByText('Somebody Else').first().waitFor()
    if (isCovered) await press(page, 'Back')
    await press(page, 'Save & preview')
    await page.getByText('your version replaces theirs', { exact: false }).waitFor()
    assert.deepEqual(await asked(page, 'record-change'), [])
  }
})
