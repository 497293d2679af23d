import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { temporaryFolder } from './folder.fake.ts'
import { readOutside } from './vault-copy.ts'

const start = { salt: 'EBESExQVFhcYGRobHB0eHw==', iv: 'ZGVmZ2hpamtsbW5v', tag: 'WfDe3S+zxtxlzxRuJ1WPTA==' }
const end = { schemaRevision: 9, installationId: 'HILL', savedBy: '1.0.79' }
const letters = (length: number) => 'AAAA'.repeat(length / 4)

for (const [what, version, data, blocks] of [
  ['is short', 3, 100],
  ['is long', 3, 2_000_000],
  ['has long blocks', 4, 100, [1_000_000, 1_000_000]],
  ['has so many blocks that their list is long', 4, 400_000, [1_000_000]],
] as const)
  test(`everybody can read who opens a vault that ${what}`, t => {
    const file = join(temporaryFolder(t), 'business.flvault')
    const vault = { format: 'fernlight-vault', version, ...start, data: letters(data), ...end }
    writeFileSync(file, JSON.stringify({ ...vault, ...(blocks && { blocks: blocks.map(letters) }) }))
    assert.deepEqual(readOutside(file), { format: 'fernlight-vault', version, ...start, ...end })
  })
