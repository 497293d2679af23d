// Every name that the program gives to a file or folder of a business, and what it is. Whoever writes, looks for or deletes such files
// asks here: a name that only its writer knows can't be deleted with the business, nor told from somebody's own file.
//
// The folder of a business:
//   business.flvault                           the records, or a store that holds them and their originals
//   business.flvault.legacy-before-objects-ID.flvault   the records from before they got a store
//   business.flvault.identity.json             whose records lie here
//   business.flvault.invoice-import-HEX        what the import of folders remembers for a user; .sqlite beside it
//   business.flvault.backups/                  copies from before something was replaced, and what had no other place
//   business.flvault.backups/HEX/              the daily, weekly and monthly copies under one key, with their originals
//   .zrnpane-location.json                     marks a folder that the program has made for one business
// Behind these names may stand what a durable write leaves (ENDS), or an exchange of a store (STEPS), in whole or cut off.

import { hash } from 'node:crypto'

export const VAULT = 'business.flvault'
/** Where the copies of a vault lie, by its own path. */
export const backupsFolder = (file: string): string => `${file}.backups`
export const BACKUPS = backupsFolder(VAULT)
export const MARKER = '.zrnpane-location.json'

/** In the user data folder: what signs users of a business in to their accounts, a folder each. */
export const ACCOUNT_SESSIONS = 'AccountPrivate'
export const accountBinding = (installationId: string, businessId: string, userId: string): string =>
  hash('sha256', JSON.stringify([installationId, businessId, userId]))

const ID = '[\\da-f]{8}(?:-[\\da-f]{4}){3}-[\\da-f]{12}'
const ENDS = '(?:\\.previous|\\.tmp|\\.previous\\.tmp|\\.corrupt-\\d+-[\\da-f]{6})?'
const STEPS = `(?:\\.(?:pending|restore|migration)-${ID})*(?:\\.publication(?:\\.prepare)?)?(?:\\.failed)?`

/**
 * `records`: sealed, opened by the key of their time. `originals`: a store of receipts and documents without records. `unfinished`: of
 * no use without the file that it stands behind.
 */
export type Kind = 'records' | 'originals' | 'identity' | 'import' | 'unfinished' | 'marker'

const ROTATED = 'daily|weekly|monthly'
const KEPT = [
  '(?:pre-migration|before-restore|before-usb-return)-\\d+',
  'before-recovery-\\d+(?:-store)?',
  '(?:not-saved|newer)-\\d+-[\\da-f]{4}',
  `pre-(?:cloud|sync)-\\d+-${ID}`,
  `(?:${ROTATED})-[\\d-]+`,
].join('|')
const COPY = `(?:${KEPT})\\.flvault`

const whole = (name: string, ends = ENDS) => new RegExp(`^${name}${ends}$`)
const own = VAULT.replace('.', '\\.')
const RECORDS = `${own}(?:\\.legacy-before-objects-${ID}\\.flvault)?`

const IN_FOLDER: readonly [RegExp, Kind][] = [
  [whole(RECORDS), 'records'],
  [whole(`${own}\\.identity\\.json`), 'identity'],
  [whole(`${own}\\.invoice-import-(?:[\\da-f]{2}){1,80}`), 'import'],
  [whole(`${own}\\.invoice-import-(?:[\\da-f]{2}){1,80}\\.sqlite`, '(?:-journal|-shm|-wal)?'), 'import'],
  [whole(MARKER.replaceAll('.', '\\.'), ''), 'marker'],
  [whole(RECORDS, `(?:${ENDS}|${STEPS})(?:-journal)?`), 'unfinished'],
]
const IN_BACKUPS: readonly [RegExp, Kind][] = [
  [whole(COPY), 'records'],
  [whole('originals\\.store'), 'originals'],
  [whole(`(?:${COPY}|originals\\.store)`, `(?:${ENDS}|${STEPS})(?:-journal)?`), 'unfinished'],
]

/** Copies made under one key lie in a folder of their own. */
export const isGeneration = (name: string): boolean => /^[\da-f]{12}$/.test(name)

/** Whether the program has made this folder inside of the one of a business. */
export const isOwnFolder = ([first, second, ...more]: readonly string[]): boolean =>
  first === BACKUPS && (second === undefined || (isGeneration(second) && !more.length))

/** What a file of a business is, by the way to it from the business's folder; nothing where somebody else has put it there. */
export function kindOf(way: readonly string[]): Kind | undefined {
  const name = way.at(-1) ?? ''
  const folder = way.slice(0, -1)
  if (folder.length && !isOwnFolder(folder)) return undefined
  const [, kind] = (folder.length ? IN_BACKUPS : IN_FOLDER).find(([pattern]) => pattern.test(name)) ?? []
  return kind === 'import' && !isUserCode(name) ? undefined : kind
}

/** What the import of folders remembers carries the id of its user. */
const isUserCode = (name: string) => {
  const [, code = ''] = /-import-([\da-f]+)/.exec(name) ?? []
  return /^[a-z\d-]+$/i.test(Buffer.from(code, 'hex').toString('latin1'))
}

/** A rotated copy of the records, finished. */
export const isRotated = (name: string): boolean => new RegExp(`^(?:${ROTATED})-[\\d-]+\\.flvault(?:\\.previous)?$`).test(name)

/** Whether a name says that a vault lies here, or did: the vault itself, or anything behind its name. */
export const tellsOfVault = (name: string): boolean => /^business\.flvault(\.|$)/i.test(name)
