import assert from 'node:assert/strict'
import { linkSync, readFileSync, renameSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { temporaryFolder } from './folder.fake.ts'
import { LIMITS } from './limits.ts'
import { verifyPublished } from './published.ts'
import { backup } from './vault-copy.ts'

function vault(t: TestContext) {
  const folder = temporaryFolder(t)
  const file = join(folder, 'vault')
  writeFileSync(file, 'sealed')
  return { folder, file }
}

test('a write is confirmed only by the very file with the very content', t => {
  const { folder, file } = vault(t)
  assert.equal(verifyPublished(file, 'sealed').size, 6)
  const refuse = () => {
    throw new Error('not a vault')
  }
  assert.throws(() => verifyPublished(file, 'sealed', { validate: refuse }), { message: 'not a vault' })
  assert.throws(() => verifyPublished(file, 'SEALED'), { message: 'Published storage verification failed.' })

  const message = 'Published storage could not be confirmed.'
  assert.throws(() => verifyPublished(file, 'sealed!'), { message })
  linkSync(file, join(folder, 'second name'))
  assert.throws(() => verifyPublished(file, 'sealed'), { message })
  rmSync(join(folder, 'second name'))
  renameSync(file, join(folder, 'elsewhere'))
  assert.throws(() => verifyPublished(file, 'sealed'), { message })
  if (process.platform === 'win32') return
  symlinkSync(join(folder, 'elsewhere'), file)
  assert.throws(() => verifyPublished(file, 'sealed'), { message })
  assert.equal(readFileSync(file, 'utf8'), 'sealed')
})

test('a vault is copied to another place only, and only within the limit', t => {
  const { folder, file } = vault(t)
  assert.throws(() => backup(file, join(folder, 'x', '..', 'vault')), {
    message: 'Choose a backup path different from your current storage.',
  })
  backup(file, join(folder, 'copy'))
  assert.equal(readFileSync(join(folder, 'copy'), 'utf8'), 'sealed')
  truncateSync(file, LIMITS.file + 1)
  assert.throws(() => backup(file, join(folder, 'copy')), { message: /^This backup exceeds the safe storage limit/ })
})
