import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type Kind, kindOf } from './own-names.ts'

const ID = '0b8f2c44-9d1e-4f6a-8a55-1c2d3e4f5a6b'
const USER = Buffer.from('ann-1').toString('hex')
const STORE = 'business.flvault'
const GENERATION = `${STORE}.backups/0123456789ab`

/** What lay beside vaults after long days, damage, moves and crashes in the middle. */
const FOUND: Record<Kind, string[]> = {
  records: [
    STORE,
    `${STORE}.previous.tmp`,
    `${STORE}.corrupt-1790000000000-0a1b2c`,
    `${STORE}.legacy-before-objects-${ID}.flvault`,
    `${STORE}.backups/before-restore-1790000000000.flvault`,
    `${STORE}.backups/before-recovery-1790000000000-store.flvault`,
    `${STORE}.backups/not-saved-1790000000000-0a1b.flvault`,
    `${STORE}.backups/newer-1790000000000-0a1b.flvault`,
    `${STORE}.backups/pre-migration-1790000000000.flvault.tmp`,
    `${STORE}.backups/pre-cloud-1790000000000-${ID}.flvault`,
    `${GENERATION}/daily-2026-10-15.flvault`,
    `${GENERATION}/monthly-2026-10.flvault.previous`,
  ],
  originals: [`${GENERATION}/originals.store`, `${GENERATION}/originals.store.corrupt-1790000000000-0a1b2c`],
  identity: [`${STORE}.identity.json`, `${STORE}.identity.json.corrupt-1790000000000-0a1b2c`],
  import: ['', '.previous.tmp', '.corrupt-1790000000000-0a1b2c', '.sqlite', '.sqlite-wal'].map(
    end => `${STORE}.invoice-import-${USER}${end}`,
  ),
  unfinished: [
    `${STORE}-journal`,
    `${STORE}.corrupt-1790000000000-0a1b2c-journal`,
    `${STORE}.pending-${ID}`,
    `${STORE}.restore-${ID}-journal`,
    `${STORE}.publication.prepare`,
    `${STORE}.migration-${ID}.pending-${ID}-journal`,
    `${STORE}.migration-${ID}.publication`,
    `${STORE}.migration-${ID}.failed`,
    `${STORE}.backups/before-recovery-1790000000000-store.flvault-journal`,
    `${GENERATION}/originals.store-journal`,
    `${GENERATION}/originals.store.pending-${ID}`,
  ],
  marker: ['.zrnpane-location.json'],
}

test('every file that the program leaves beside a vault is known', () => {
  for (const [kind, names] of Object.entries(FOUND)) for (const name of names) assert.equal(kindOf(name.split('/')), kind, name)
})

test('what somebody else has put there is not', () => {
  for (const name of [
    'holiday.jpg',
    'My business.flvault',
    `${STORE}.old`,
    ...['', '752D31', '752d3', '752d31.txt', '752d31.sqlite.tmp', '2e2e2f', '61'.repeat(81)].map(end => `${STORE}.invoice-import-${end}`),
    `${STORE}.backups/my own copy.flvault`,
    `${STORE}.backups/photos/daily-2026-10-15.flvault`,
    `photos/${STORE}`,
    `${GENERATION}/more/originals.store`,
  ])
    assert.equal(kindOf(name.split('/')), undefined, name)
})
