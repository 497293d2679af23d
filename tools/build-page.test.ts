import assert from 'node:assert/strict'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { pathToFileURL } from 'node:url'
import { temporaryFolder } from '../app/vault/folder.fake.ts'
import { bundleScripts } from './build-page.ts'

test('page scripts run once, import each other in a circle and start in their order', async t => {
  const folder = temporaryFolder(t)
  const files = {
    'app/ui/a.ts': `import { order } from './c.ts'
      import { text } from './common/helper.ts'
      export let count = 0
      export const add = () => ++count
      export const start = () => order.push(text('a'))`,
    'app/ui/common/helper.ts': 'export const text = (name: string) => `${name} started`',
    'app/ui/b.ts': `import { add } from './a.ts'
      import { order } from './c.ts'
      add()
      Object.assign(globalThis, { TestB: 'own' })
      export const start = () => order.push('b started')`,
    'app/ui/c.ts': `import { count } from './a.ts'
      export const order: (string | number)[] = []
      export const start = () => order.push(count)`,
    'app/ui/last.ts': `import { order } from './c.ts'
      export const start = () => order.push('last started')`,
  }
  mkdirSync(join(folder, 'app/ui/common'), { recursive: true })
  writeFileSync(join(folder, 'package.json'), '{ "type": "module" }')
  for (const [file, text] of Object.entries(files)) writeFileSync(join(folder, file), text)

  const script = (name: string, global: string | null) => ({ name, file: `app/ui/${name}.ts`, global })
  const all = [script('a', 'TestA'), script('b', 'TestB'), script('c', 'TestC'), script('last', null)]
  await bundleScripts(all, folder, join(folder, 'build'))
  for (const { name } of all) await import(pathToFileURL(join(folder, `build/${name}.js`)).href)

  const { TestA, TestB, TestC } = globalThis as unknown as { TestA: { count: number }; TestB: unknown; TestC: { order: unknown[] } }
  assert.deepEqual([TestA.count, TestB], [1, 'own'])
  assert.deepEqual(TestC.order, ['a started', 'b started', 1, 'last started'])

  // Two copies of one module would each remember something else.
  writeFileSync(join(folder, 'app/ui/list.ts'), 'export const list = []')
  for (const name of ['a', 'b']) writeFileSync(join(folder, `app/ui/${name}.ts`), "export { list } from './list.ts'")
  await assert.rejects(bundleScripts(all, folder, join(folder, 'build')), /app\/ui\/list\.ts: a, b/)
})
