import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { runInNewContext } from 'node:vm'
import { fakeHost } from '../host/fake.ts'
import { refusal } from '../shared/refusal.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import { metadataText } from '../vault/metadata-file.ts'
import { createProcess } from './process.ts'
import { startUp } from './start-up.ts'

test('a second start brings the window forward as it was; one in the background waits for it in the tray', async t => {
  const host = fakeHost()
  host.tell('second-launch')
  await startUp(host, createProcess({ folder: temporaryFolder(t) }), { background: true })
  const [window] = host.windows
  assert.deepEqual(
    [window?.page, window?.visible, host.calls.some(([name]) => name === 'tray')],
    ['fernlight://app/index.html', false, true],
  )
  window?.minimise()
  host.tell('second-launch')
  assert.deepEqual([window?.visible, window?.minimised, window?.maximised], [true, false, false])
  assert.equal(window?.calls.at(-1)?.[0], 'focus')
})

test('a folder in the place of the settings stops nobody', async t => {
  const folder = temporaryFolder(t)
  mkdirSync(join(folder, 'activation.json', 'photos'), { recursive: true })
  const host = fakeHost()
  assert.ok(await startUp(host, createProcess({ folder }), { background: false }))
  const [aside = ''] = readdirSync(folder)
  assert.deepEqual(readdirSync(join(folder, aside)), ['photos'])
})

test('a start that fails says why and ends', async t => {
  const folder = join(temporaryFolder(t), 'file')
  writeFileSync(folder, 'This is no folder.')
  const host = fakeHost()
  const state = createProcess({ folder })
  state.meta.locale = 'de'
  await startUp(host, state, { background: false })
  const [, title, text] = host.calls.find(([name]) => name === 'errorBox') ?? []
  assert.equal(title, 'ZRN Pane konnte nicht gestartet werden')
  assert.equal(
    text,
    `ZRN Pane bewahrt seine Dateien im Ordner „${folder}“ auf, kann ihn aber nicht verwenden. ZRN Pane braucht hier einen Ordner, es gibt aber eine Datei mit diesem Namen. Verschieben Sie die Datei oder benennen Sie sie um.`,
  )
  assert.deepEqual([host.windows, host.ended], [[], true])
})

test('a page whose scripts fail doesn’t stay empty without a word', async t => {
  async function saidIn(page: object) {
    const said: string[] = []
    const document = { querySelector: () => ({ append: (text: string) => said.push(text) }) }
    const host = fakeHost()
    const { window } = host
    host.window = options =>
      Object.assign(window(options), { evaluated: (script: string) => runInNewContext(script, { document, ...page }) })
    await startUp(host, createProcess({ folder: temporaryFolder(t) }), { background: false })
    await new Promise(setImmediate)
    return said.join()
  }
  assert.match(await saidIn({}), /^This window could not be drawn/)
  assert.equal(await saidIn({ ZRNExit: {} }), '')
})

test('a computer that Windows can’t tell is explained in the language of the settings, which aren’t read yet', async t => {
  const folder = temporaryFolder(t)
  writeFileSync(join(folder, 'activation.json'), metadataText('{"locale":"pl"}'))
  const host = fakeHost()
  const device = Promise.reject(refusal('Cannot read Windows device identity.'))
  await startUp(host, createProcess({ folder, device }), { background: false })
  assert.deepEqual(host.calls.find(([name]) => name === 'errorBox')?.slice(1), [
    'Nie udało się uruchomić ZRN Pane',
    'Nie udało się rozpoznać tego komputera: system Windows nie podał jego numeru.',
  ])
})
