import assert from 'node:assert/strict'
import { appendFileSync, existsSync, linkSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { test } from 'node:test'
import { failing } from '../main/faults.fake.ts'
import { temporaryFolder } from '../vault/folder.fake.ts'
import {
  type Cache,
  clearPending,
  current,
  downloads,
  observe,
  PACKAGE_GONE,
  pending,
  previous,
  reconcile,
  saveCurrent,
  tidy,
  trust,
} from './cache.ts'
import { prepareInstaller, replaceVerifiedFile, setupName, verifyFile } from './installer-files.ts'
import { legacyManifestOf, manifestOf, placeSetup, rootKey, setupOf } from './publisher.fake.ts'
import { verifyManifest } from './release.ts'

/** A cache, and the versions that a publisher has released. */
function begin(t: { after(done: () => void): void }) {
  const from = temporaryFolder(t)
  const cache: Cache = { root: join(from, 'updates'), key: rootKey, schema: 9 }
  const released = (version: string, parts?: Parameters<typeof manifestOf>[1]) => {
    const token = manifestOf(version, parts)
    return { file: placeSetup(from, version), token, m: verifyManifest(token, rootKey, 9, { isKept: true }) }
  }
  const save = (version: string, parts?: Parameters<typeof manifestOf>[1]) => {
    const { file, token, m } = released(version, parts)
    return saveCurrent(cache.root, file, token, m)
  }
  /** Setup has put `to` in the place of `running`, and that version runs now. */
  const install = (to: string, running: string, parts?: Parameters<typeof manifestOf>[1]) => {
    const { file, token, m } = released(to, parts)
    const staged = prepareInstaller(file, token, m, cache.root)
    pending(cache.root, staged, running)
    return staged
  }
  const confirm = (version: string) => reconcile(cache, version, async () => {})
  return { from, cache, released, save, install, confirm }
}

test('a Setup file is taken only as its release describes it', t => {
  const { from, released } = begin(t)
  const { file, m } = released('1.0.80')
  assert.equal(verifyFile(file, m), true)
  const other = join(from, 'other.exe')
  const cases: [reason: RegExp, wrong: () => void][] = [
    [/Update size does not match/, () => writeFileSync(other, 'MZ')],
    [/checksum does not match/, () => writeFileSync(other, setupOf('1.0.81'))],
    [/without links/, () => linkSync(file, other)],
    [/without links/, () => symlinkSync(file, other)],
  ]
  for (const [reason, wrong] of cases) {
    rmSync(other, { force: true })
    wrong()
    assert.throws(() => verifyFile(other, m), reason)
  }
  rmSync(other)
  writeFileSync(other, 'an older one')
  replaceVerifiedFile(file, other, m)
  assert.deepEqual(readFileSync(other), setupOf('1.0.80'))
  for (const name of ['ZRNPane-Setup-1.0.080.exe', 'ZRNPane-Setup-1.0.81.exe', '../ZRNPane-Setup-1.0.80.exe', 'Setup.exe']) {
    assert.throws(() => setupName({ file: name, version: '1.0.80' }), /Invalid update installer filename/)
  }
})

test('only the running version confirms that it was installed, and the one before it stays to go back to', async t => {
  const { cache, save, install, confirm } = begin(t)
  const old = save('1.0.79')
  assert.equal(current(cache, '1.0.79')?.name, basename(old.directory))
  assert.equal(current(cache, '1.0.80'), undefined)
  const staged = install('1.0.80', '1.0.79')
  assert.equal(await confirm('1.0.79'), undefined, 'Setup was cancelled')
  assert.equal(await confirm('1.0.85'), undefined, 'somebody installed another one by hand')
  await assert.rejects(
    reconcile(cache, '1.0.80', () => Promise.reject(new Error('no such signature'))),
    /no such signature/,
  )
  assert.equal(previous(cache), undefined)

  assert.equal((await confirm('1.0.80'))?.version, '1.0.80')
  assert.equal((await confirm('1.0.80'))?.version, '1.0.80', 'the program ended before it had saved whom it trusts')
  clearPending(cache.root, basename(old.directory))
  assert.equal((await confirm('1.0.80'))?.version, '1.0.80', 'that note was about another package')
  clearPending(cache.root, basename(staged.directory))
  assert.equal(await confirm('1.0.80'), undefined)
  assert.deepEqual([current(cache, '1.0.80')?.m.version, previous(cache)?.m.version], ['1.0.80', '1.0.79'])

  for (let i = 1; i <= 5; i++) writeFileSync(join(cache.root, `pre-update-${i * 7}.flvault`), '')
  install('1.0.81', '1.0.80')
  mkdirSync(join(downloads(cache.root), 'download-1'), { recursive: true })
  prepareInstaller(staged.file, readFileSync(staged.manifest, 'utf8'), current(cache, '1.0.80')!.m, cache.root)
  tidy(cache.root)
  const left = readdirSync(cache.root).toSorted()
  assert.equal(
    left.filter(name => name.startsWith('staging-')).length,
    3,
    'this version, the one before it, and the one that Setup installs',
  )
  assert.ok(!existsSync(downloads(cache.root)), 'the computer went off in the middle of it')
  assert.deepEqual(
    left.filter(name => name.startsWith('pre-update-')),
    ['pre-update-21.flvault', 'pre-update-28.flvault', 'pre-update-35.flvault'],
  )
})

test('a package that has outlived its policy stops no update, and nobody goes back to it', async t => {
  const { cache, save, install, confirm } = begin(t)
  const lapsed = { policy: { notAfter: '2026-06-01T00:00:00.000Z' } }
  save('1.0.79', lapsed)
  assert.equal(current(cache, '1.0.79')?.m.version, '1.0.79')
  install('1.0.80', '1.0.79', lapsed)
  assert.equal((await confirm('1.0.80'))?.version, '1.0.80')
  assert.equal(previous(cache), undefined)

  // Older versions of the program have left theirs otherwise, for the records of their time.
  rmSync(join(cache.root, 'packages.json'))
  for (const which of ['current', 'previous']) {
    writeFileSync(join(cache.root, `${which}.flmanifest`), legacyManifestOf('1.0.70', { maxSchema: 5 }))
    writeFileSync(join(cache.root, `${which}-installer.exe`), setupOf('1.0.70'))
  }
  assert.deepEqual([current(cache, '1.0.80'), previous(cache)], [undefined, undefined])
})

test('what is damaged or was slipped in is refused', async t => {
  const { from, cache, save, install, confirm } = begin(t)
  const { directory, file, manifest } = save('1.0.79')
  linkSync(manifest, join(directory, 'ZRNPane-Setup-1.0.78.flmanifest'))
  assert.throws(() => current(cache, '1.0.79'), /Invalid saved update manifest/)
  rmSync(join(directory, 'ZRNPane-Setup-1.0.78.flmanifest'))
  appendFileSync(file, '!')
  assert.throws(() => current(cache, '1.0.79'), /Update size/)

  const packages = join(cache.root, 'packages.json')
  writeFileSync(packages, JSON.stringify({ current: 'staging-../../away', previous: null }))
  assert.throws(() => current(cache, '1.0.79'), /Invalid update cache directory/)
  rmSync(packages)
  writeFileSync(join(from, 'mine.json'), '{}')
  symlinkSync(join(from, 'mine.json'), packages)
  assert.throws(() => current(cache, '1.0.79'), /Invalid update cache metadata/)
  rmSync(packages)

  const staged = install('1.0.80', '1.0.79')
  rmSync(staged.directory, { recursive: true })
  assert.equal(await confirm('1.0.79'), undefined)
  await assert.rejects(confirm('1.0.80'), { code: PACKAGE_GONE })
})

test('a Setup file that was cleaned away or damaged stops no later update', async t => {
  const { cache, save, install, confirm } = begin(t)
  rmSync(save('1.0.79').file)
  assert.equal(current(cache, '1.0.79'), undefined)
  const staged = install('1.0.80', '1.0.79')
  assert.equal((await confirm('1.0.80'))?.version, '1.0.80')
  assert.equal(previous(cache), undefined)
  appendFileSync(staged.file, '!')
  await assert.rejects(confirm('1.0.80'), { code: PACKAGE_GONE })
  await assert.rejects(confirm('1.0.81'), { code: PACKAGE_GONE }, 'a newer Setup by hand finds it as well')
  rmSync(staged.file)
  await assert.rejects(confirm('1.0.80'), { code: PACKAGE_GONE })
})

test('a damaged package of the version before can’t be gone back to, and stops no later update', async t => {
  const { cache, save, install, confirm } = begin(t)
  const old = save('1.0.79')
  install('1.0.80', '1.0.79')
  appendFileSync(old.file, '!')
  assert.equal((await confirm('1.0.80'))?.version, '1.0.80')
  assert.equal(previous(cache), undefined)
})

test('whoever goes back from a later version gets updates again, though its notes say more', async t => {
  const { cache, install, confirm } = begin(t)
  install('1.0.79', '1.0.81')
  const note = join(cache.root, 'pending-install.json')
  writeFileSync(note, JSON.stringify({ ...JSON.parse(readFileSync(note, 'utf8')), at: '2028-01-03' }))
  assert.equal((await confirm('1.0.79'))?.version, '1.0.79')
})

test('notes that a power cut has emptied count as none', async t => {
  const { cache, save, install, confirm } = begin(t)
  save('1.0.79')
  install('1.0.80', '1.0.79')
  for (const name of ['packages.json', 'pending-install.json']) writeFileSync(join(cache.root, name), Buffer.alloc(80))
  assert.deepEqual([await confirm('1.0.80'), current(cache, '1.0.80'), previous(cache)], [undefined, undefined, undefined])
  install('1.0.81', '1.0.80')
  assert.equal((await confirm('1.0.81'))?.version, '1.0.81')
})

test('wherever the power fails in an update, or the disk refuses a write, the next update goes on', async t => {
  for (const dies of [true, false]) {
    for (let fault = 0, isLast = false; !isLast; fault++) {
      const { cache, save, install, confirm } = begin(t)
      save('1.0.79')
      isLast = !(await failing(fault, dies, async () => {
        install('1.0.80', '1.0.79')
        await confirm('1.0.80')
        clearPending(cache.root)
        tidy(cache.root)
      }))
      await confirm('1.0.80')
      install('1.0.81', '1.0.80')
      assert.equal((await confirm('1.0.81'))?.version, '1.0.81', `step ${fault}`)
    }
  }
})

test('packages of older versions are taken over, once', t => {
  const { cache, save } = begin(t)
  save('1.0.70')
  rmSync(join(cache.root, 'packages.json'))
  for (const [which, version] of [
    ['current', '1.0.79'],
    ['previous', '1.0.78'],
  ] as const) {
    writeFileSync(join(cache.root, `${which}.flmanifest`), which === 'current' ? manifestOf(version) : legacyManifestOf(version))
    writeFileSync(join(cache.root, `${which}-installer.exe`), setupOf(version))
  }
  assert.equal(current(cache, '1.0.80'), undefined)
  assert.equal(existsSync(join(cache.root, 'packages.json')), false)
  assert.equal(current(cache, '1.0.79')?.name, current(cache, '1.0.79')?.name)
  assert.equal(previous(cache)?.m.version, '1.0.78')
})

test('what was seen once counts, though it was never installed', t => {
  const { released } = begin(t)
  const { m } = released('1.0.80')
  const seen = observe(m)
  assert.deepEqual(observe(m, undefined, seen), seen)
  assert.throws(() => observe(released('1.0.81', { payload: { sequence: 80 } }).m, undefined, seen), /different contents/)
  const newer = observe(released('1.0.82', { policy: { epoch: 3 }, payload: { policyEpoch: 3 } }).m, undefined, seen)
  assert.throws(() => observe(m, undefined, newer), { code: 'RELEASE_SECURITY_ROLLBACK' })
  assert.deepEqual(trust({ epoch: 1, sequence: 7 }, newer), { ...newer.policy, sequence: 7 })
  const full = { ...seen, seen: Object.fromEntries(Array.from({ length: 512 }, (_, i) => [i + 1000, 'a'.repeat(64)])) }
  assert.throws(() => observe(m, undefined, full), /history is full/)
})
