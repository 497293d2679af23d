import assert from 'node:assert/strict'
import { fork } from 'node:child_process'
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { chmodSync, existsSync, globSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, before, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { findBrowser } from '../app/host/chromium/find.ts'
import { recordOpened } from './opened.ts'
import { type Running, startProgram } from './program.ts'

const entry = 'test/desktop-program.ts'
const folder = mkdtempSync(join(tmpdir(), 'zrn-desktop-'))
const opened = recordOpened(folder)
let program: Running

before(async () => {
  program = await startProgram({ entry, env: { PATH: `${folder}:${process.env['PATH']}` } })
})
after(async () => {
  await program.end()
  rmSync(folder, { recursive: true })
})

/** Waits until something is so. */
async function until(condition: () => unknown, what: string) {
  for (const end = Date.now() + 30_000; !(await condition()); await wait(20)) assert.ok(Date.now() < end, what)
}
const count = (line: string, { printed }: Running = program) =>
  printed()
    .split('\n')
    .filter(each => each === line).length
const inPage = <T>(script: string) => program.page.evaluate<T>(script)

test('calls carry copies of their values and are answered as they finish', async () => {
  assert.deepEqual(await inPage(`desktop.echo('a', undefined, { b: [1, undefined], c: undefined }, undefined)`), [
    'a',
    null,
    { b: [1, null] },
  ])
  assert.deepEqual(
    await inPage(`(async () => {
      const order = []
      await Promise.all([200, 1].map(async ms => order.push(await desktop.wait(ms))))
      return order
    })()`),
    [1, 200],
  )
  assert.equal(await inPage(`'use strict'; try { desktop.echo = 1 } catch { 'refused' }`), 'refused')
})

test('a frame inside the page has no way to the main side', async () => {
  const frame = program.page.frame({ url: /frame/ })
  assert.equal(await frame?.evaluate(`Object.getOwnPropertyNames(window).filter(name => /desktop|call-|inbox-/.test(name)).join()`), '')
})

test('events reach every listener, in order with long replies, until one is undone', async () => {
  const heard = await inPage(`(async () => {
    const text = await desktop.long(1_000_000)
    const before = heard.length
    await desktop.echo()
    return [text.length, before, heard]
  })()`)
  assert.deepEqual(heard, [
    1_000_000,
    0,
    [
      ['first', 'after'],
      ['second', 'after'],
    ],
  ])
  assert.deepEqual(
    await inPage(`(async () => {
      heard.length = 0
      await desktop.push('state-changed')
      await desktop.push('update-progress', 1)
      undo()
      await desktop.push('update-progress', 2)
      return heard
    })()`),
    [['first'], ['second'], ['progress', 1]],
  )
})

test('the first screen is told once a load, and what the page stored comes back', async () => {
  await until(() => count('first-paint'), 'no first paint')
  assert.equal(
    await inPage(`localStorage.setItem('unit', 'hours'); document.getElementById('app').innerHTML = '<p>Next'; localStorage.theme`),
    'dark',
  )
  await until(() => count('stored unit hours'), 'the change was not told')
  assert.deepEqual([count('first-screen'), count('first-paint'), count('shown')], [1, 1, 1])
})

test('a close is refused as often as it is tried, and typed text stays', async () => {
  await program.page.getByLabel('Client').fill('Alice')
  for (let times = 1; times <= 15; times++) {
    // The browser asks anew only once the page has gone on after the last time.
    await inPage('new Promise(done => requestAnimationFrame(done))')
    await program.page.close({ runBeforeUnload: true })
    await until(() => count('close') === times, `close ${times} was not asked`)
  }
  assert.equal(await program.page.getByLabel('Client').inputValue(), 'Alice')
})

test('links lead nowhere, mail goes to the mail program, and nothing asks whether to exit', async () => {
  const closes = count('close')
  await program.page.getByLabel('Client').fill('Alice')
  for (const link of ['Website', 'Other', 'Window', 'Download', 'Write']) {
    await program.page.getByRole('link', { name: link }).click()
    await wait(100)
  }
  await until(() => existsSync(opened), 'the mail program was not asked')
  assert.equal(readFileSync(opened, 'utf8'), 'mailto:office@example.com\n')
  assert.equal(await inPage(`String(open('https://example.com/'))`), 'null')
  const browser = await program.page.context().newCDPSession(program.page)
  const left: unknown[] = []
  browser.on('Page.frameRequestedNavigation', event => left.push(event))
  await browser.send('Page.enable')
  const data = { items: [{ mimeType: 'text/uri-list', data: 'https://example.com/' }], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await browser.send('Input.dispatchDragEvent', { type, x: 300, y: 300, data })
  await wait(100)
  assert.deepEqual(left, [], 'nor does what is dropped on the page')
  assert.equal(program.page.context().pages().length, 1)
  assert.equal(await program.page.getByLabel('Client').inputValue(), 'Alice')

  await inPage('void setTimeout(() => location.reload())')
  await until(() => count('first-screen') === 2, 'the page did not start again')
  assert.equal(await program.page.getByLabel('Client').inputValue(), '')
  assert.equal(count('close'), closes)
})

test('a page becomes an A4 PDF with its backgrounds, without running or loading anything', async () => {
  const pdf = await inPage<string>(`desktop.pdf({ html: \`<style>p { background: red }</style><p>Invoice</p>
    <script>document.body.textContent = 'x'.repeat(50000)</script><img src="https://example.com/a.png">\` })`)
  assert.match(pdf, /^%PDF-/)
  assert.deepEqual(
    Array.from(pdf.matchAll(/MediaBox \[0 0 (\d+)\S* (\d+)/g), ([, width, height]) => [width, height]),
    [['595', '841']],
  )
})

test('a window under a dialog takes no input, and goes on where it was', async () => {
  const { page } = program
  const field = page.getByLabel('Client')
  await field.fill('Alice')
  const opens = page.context().waitForEvent('page')
  const answered = inPage('desktop.ask()')
  const dialog = await opens
  await dialog.getByLabel('Answer').waitFor()

  const { x, y } = (await field.boundingBox()) ?? { x: 0, y: 0 }
  await page.mouse.click(x + 5, y + 5)
  await page.keyboard.type('Bob')
  for (const key of ['Escape', 'Escape', 'Tab']) await page.keyboard.press(key)
  assert.equal(await field.inputValue(), 'Alice')

  await dialog.close({ runBeforeUnload: true })
  await answered
  await page.keyboard.type(' Smith')
  assert.equal(await field.inputValue(), 'Alice Smith')
})

test('an error box says what happened until it was read', async () => {
  const opens = program.page.context().waitForEvent('page')
  const read = inPage('desktop.fail()')
  const box = await opens
  await box.getByText('Because <b>something</b> happened.').waitFor()
  // The window may be gone before the key is let go.
  const pressed = box.keyboard.press('Enter').catch(() => {})
  await Promise.all([box.waitForEvent('close'), read, pressed])
})

test('a second start brings the window forward and ends well, also under another name of the folder', async () => {
  const link = join(folder, 'link')
  symlinkSync(program.folder, link)
  for (const [times, name] of [program.folder, link].entries()) {
    const second = fork(join(import.meta.dirname, '..', entry), ['--user-data-dir', name], { execArgv: [], stdio: 'ignore' })
    assert.deepEqual(await once(second, 'exit'), [0, null])
    await until(() => count('second launch') === times + 1, 'the first program did not hear of it')
  }
})

test('a call that is too large is refused before it keeps anybody busy', async () => {
  const answer = await inPage<{ error: string }>(`desktop.echo('x'.repeat(100_000_000))`)
  assert.match(answer.error, /more than ZRN Pane can take/)
})

test('a page that was taken over cannot send anything out by way of a call', async t => {
  const outside = createSocket('udp4')
  t.after(() => outside.close())
  let heard = 0
  outside.on('message', () => heard++).bind(0, '127.0.0.1')
  await once(outside, 'listening')
  await inPage(`(async () => {
    const call = new RTCPeerConnection({ iceServers: [{ urls: 'stun:127.0.0.1:${outside.address().port}' }] })
    call.createDataChannel('all records')
    await call.setLocalDescription()
    await new Promise(done => setTimeout(done, 1000))
    call.close()
  })()`)
  assert.equal(heard, 0)
})

// So may a page that was too busy to hear that it is loaded anew: refused, the window would stay empty.
test('the program itself may leave a page that was used', async () => {
  await program.page.getByLabel('Client').fill('Alice')
  const left = program.page.waitForEvent('framenavigated', { timeout: 10_000, predicate: frame => frame === program.page.mainFrame() })
  await Promise.all([left, inPage('void desktop.load()')])
  await program.page.getByText('Ready').waitFor()
  assert.equal(await program.page.getByLabel('Client').inputValue(), '')
})

// The last one on this page: playwright waits for a navigation that never comes.
test('a script that leaves the page stays on it', async () => {
  await inPage(`location.href = 'https://example.com/'; 0`)
  await wait(200)
  assert.equal(await inPage('document.title + desktop.echo.length'), 'ZRN Pane0')
})

/** The browser's own folder of a program, which goes with it. */
const profiles = ({ process }: Running) => globSync(`{/dev/shm,${tmpdir()}}/zrn-pane-${process.pid}-*`)

/** Files that hold a text. Processes end and other programs clear up meanwhile, so a file may be gone. */
const filesWith = (text: string, folder: string, name = '**') =>
  globSync(`${folder}/${name}`).filter(file => {
    try {
      const content = readFileSync(file)
      return content.includes(text) || content.includes(Buffer.from(text, 'utf16le'))
    } catch {
      return false
    }
  })

test('a killed program takes its browser along, and what was typed stands in no file', async t => {
  const own = await startProgram({ entry })
  t.after(own.end)
  await own.page.getByLabel('Client').fill('Penelope Featherstonehaugh')
  await own.page.getByLabel('Client').press('Enter')
  await own.page.evaluate(`document.title = 'Penelope Featherstonehaugh'`)
  // The browser writes what it keeps after some seconds.
  await wait(3_000)
  const [profile = ''] = profiles(own)
  assert.ok(filesWith('', profile).length > 5)
  assert.deepEqual(filesWith('Featherstonehaugh', profile), [])
  await until(() => filesWith(profile, '/proc/[0-9]*', 'cmdline').length > 2, 'the browser has no processes')

  own.process.kill('SIGKILL')
  await until(() => filesWith(profile, '/proc/[0-9]*', 'cmdline').length === 0, 'the browser lives on')
  assert.deepEqual(filesWith('Featherstonehaugh', profile), [])

  // The next start clears up.
  const next = await startProgram({ entry })
  t.after(next.end)
  await until(() => !existsSync(profile), 'the old folder is still there')
  assert.equal(await next.ended(next.page.evaluate('void desktop.quit()')), 0)
  assert.deepEqual(profiles(next), [])
})

test('a program whose terminal was closed goes on, however much it has to say', async t => {
  const own = await startProgram({ entry })
  t.after(own.end)
  own.process.stdout?.destroy()
  own.process.stderr?.destroy()
  for (const line of ['1', '2', '3', '4']) {
    await own.page.evaluate(`localStorage.setItem('line', ${line})`)
    await wait(50)
  }
  assert.deepEqual(await own.page.evaluate(`desktop.echo('still there')`), ['still there'])
})

test('a program whose browser hangs makes room for the next start', async t => {
  const stuck = await startProgram()
  t.after(stuck.end)
  const [browser] = readFileSync(`/proc/${stuck.process.pid}/task/${stuck.process.pid}/children`, 'utf8').split(' ')
  process.kill(Number(browser), 'SIGSTOP')
  const next = await startProgram({ folder: stuck.folder })
  t.after(next.end)
  assert.equal(await stuck.ended(), 0)
  await next.page.getByRole('button').first().waitFor()
})

test('a page that crashes comes back', async t => {
  const own = await startProgram({ entry })
  t.after(own.end)
  await until(() => count('first-paint', own), 'no first screen')
  const session = await own.page.context().newCDPSession(own.page)
  session.send('Page.crash').catch(() => {})
  await until(() => count('crashed', own) && count('first-paint', own) === 2, 'the page did not come back')
})

test('a browser that is too old for the page is named, and never taken before a newer one', async t => {
  const browsers = mkdtempSync(join(tmpdir(), 'zrn-browsers-'))
  t.after(() => rmSync(browsers, { recursive: true }))
  const old = join(browsers, 'chromium')
  writeFileSync(old, `#!/bin/sh\nprintf '{"id":1,"result":{"product":"Chrome/143.0.7499.40"}}\\0' >&4\nread -r _ <&3\n`)
  chmodSync(old, 0o755)
  await assert.rejects(startProgram({ env: { PATH: browsers } }), /This version of Chromium is too old for ZRN Pane\. Update Chromium/)
  const other = await startProgram({ entry, env: { PATH: `${browsers}:${process.env['PATH']}` } })
  t.after(other.end)
  await other.page.getByRole('heading', { name: 'Ready' }).waitFor()
})

test('a browser that ends at once when it shall start privately is started another way', async t => {
  const browser = join(folder, 'chromium')
  writeFileSync(browser, `#!/bin/sh\ncase "$*" in *--incognito*) exit;; esac\nexec "${findBrowser()}" "$@"\n`)
  chmodSync(browser, 0o755)
  const other = await startProgram({ entry, env: { PATH: `${folder}:${process.env['PATH']}` } })
  t.after(other.end)
  await other.page.getByRole('heading', { name: 'Ready' }).waitFor()
})
