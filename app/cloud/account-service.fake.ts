// The account service for tests, on this computer: sign-in, companies with their versions and originals. It takes nothing on trust:
// what a request must be is checked here anew, down to the bytes that a digest stands for. Its state lies in memory, and `faults` has it
// answer otherwise than well.
//
// Reach it over the network (`answer` for `serve` and `internet`), or without one by `connect`, which sends the same JSON.

import { createHmac, hash, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { failed } from '../google/diagnostics.ts'
import { now } from '../shared/business-date.ts'
import { isMembers } from '../shared/members.ts'
import type { CloudAccount, Companies } from './account.ts'
import type { BackendSession } from './replies.ts'
import { ensure, type Json, members, Refused, refuse } from './service-checks.fake.ts'
import { teamService } from './team-service.fake.ts'

type Role = 'owner' | 'admin'
type Session = Omit<BackendSession, 'version'>

interface Version {
  revision: number
  digest: string
  snapshot: unknown
  bytes: number
  created: number
  trashed?: number
}
interface Original {
  bytes: Buffer
  mime: string
  category: string
  created: number
  trashed?: number
}
interface Reservation {
  sha: string
  bytes: number
  mime: string
  category: string
  expires: number
  pieces: Buffer[]
  isComplete: boolean
  /** Its bytes lie in a store that hasn't confirmed them. */
  isUnconfirmed?: boolean
}
interface Company {
  id: string
  name: string
  members: Map<string, Role>
  /** The newest last. */
  versions: Version[]
  /** What was answered to a push, by its name: a repeated one gets the same. */
  answers: Map<string, Json>
  originals: Map<string, Original>
  reservations: Map<string, Reservation>
}

/** What the service does otherwise than well. */
export interface ServiceFaults {
  /** The work is done, and its answer is lost. Called with each route. */
  drops?(route: string): boolean
  /** Nothing is done, and no answer comes. */
  cuts?(route: string): boolean
  /** Before the work, in milliseconds. */
  delay?(route: string): number
  /** Changes a good result on its way. */
  spoils?(route: string, result: Record<string, unknown>): unknown
  /** Which form of originals it takes: 0 is none. */
  objectSnapshotVersion?: 0 | 1 | 2
  /** The store confirms an original only once somebody has it looked for. */
  storeIsSilent?: boolean
}

const MIB = 1024 * 1024
const MINUTE = 60_000
const LARGEST = 32 * MIB
const INCLUDED = 1024 * MIB
const ID = /^[\w-]{1,80}$/
const DIGEST = /^[\da-f]{64}$/
const MIMES = ['application/pdf', 'image/png', 'image/jpeg', 'image/webp']
const CATEGORIES = ['receipt', 'statement', 'staff', 'invoice']

const token = () => randomBytes(32).toString('base64url')
const at = (milliseconds: number) => new Date(now().getTime() + milliseconds).toISOString()
const clock = () => now().getTime()
const matches = (pattern: RegExp, value: unknown): value is string => typeof value === 'string' && pattern.test(value)
const whole = (value: unknown, least = 0, most = Number.MAX_SAFE_INTEGER): value is number =>
  Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most

/** What the live service says of itself. */
export const CAPABILITIES = {
  version: 2,
  cloudEnvironment: 'production',
  objectSnapshotVersion: 2,
  companyDiscovery: true,
  teamAccess: true,
  snapshotSync: true,
  objectStorage: true,
  storageQuotas: true,
  attachments: true,
}

export function accountService({ live = false } = {}) {
  const faults: ServiceFaults = {}
  const secret = randomBytes(32)
  const accounts = new Map<string, { email: string; canCreate: boolean }>()
  const sessions = new Set<Session>()
  const usedChallenges = new Set<string>()
  const usedRefreshes = new Set<string>()
  const companies = new Map<string, Company>()
  /** By who asked for it, and the name of the request. */
  const created = new Map<string, string>()
  const asked: string[] = []

  // ---- Sessions

  function begin(accountId: string, installationKey: string, sessionId: string = randomUUID()): Session {
    const session = {
      sessionId,
      accountId,
      installationKey,
      accessToken: token(),
      refreshToken: token(),
      accessExpires: at(10 * MINUTE),
      refreshExpires: at(30 * 24 * 60 * MINUTE),
    }
    sessions.add(session)
    return session
  }

  const companiesOf = (accountId: string) =>
    [...companies.values()].flatMap(({ id, name, members }) => {
      const role = members.get(accountId)
      return role ? [{ id, name, role }] : []
    })

  const contextOf = (accountId: string) => ({
    accountId,
    companies: companiesOf(accountId),
    canCreate: accounts.get(accountId)?.canCreate ?? false,
    enrolmentPending: false,
    teamAccess: true,
    objectSnapshotVersion: faults.objectSnapshotVersion ?? 2,
    historicalReceivables: true,
    historicalUnknownBalances: true,
  })

  const signedIn = (session: Session) => ({
    session: { version: 2, ...session },
    ...contextOf(session.accountId),
    email: accounts.get(session.accountId)?.email,
  })

  const sealed = (text: string) => createHmac('sha256', secret).update(text).digest('base64url')

  function account(sub: string, email = `${sub}@gmail.example`): string {
    const accountId = `google_${hash('sha256', sub)}`
    if (!accounts.has(accountId)) accounts.set(accountId, { email, canCreate: true })
    return accountId
  }

  const open: Record<string, (value: unknown) => object> = {
    challenge(value) {
      const { installationKey, state, codeChallenge } = members(value, 'installationKey', 'state', 'codeChallenge')
      ensure(matches(DIGEST, installationKey) && matches(/^[\w-]{43}$/, state) && matches(/^[\w-]{43}$/, codeChallenge))
      const nonce = token()
      const expiresAt = at(5 * MINUTE)
      const payload = Buffer.from(JSON.stringify({ id: randomUUID(), installationKey, nonce, expiresAt })).toString('base64url')
      return { challenge: `${payload}.${sealed(payload)}`, nonce, expiresAt }
    },
    login(value) {
      const { proof } = members(value, 'proof')
      const { challenge, installationKey, idToken } = members(proof, 'challenge', 'installationKey', 'idToken')
      ensure(typeof challenge === 'string' && typeof idToken === 'string')
      const [payload = '', seal = ''] = challenge.split('.')
      const own = Buffer.from(sealed(payload))
      ensure(own.length === seal.length && timingSafeEqual(own, Buffer.from(seal)), 'ACCOUNT114_CHALLENGE')
      const issued = JSON.parse(Buffer.from(payload, 'base64url').toString()) as Record<string, string>
      ensure(issued['installationKey'] === installationKey && Date.parse(issued['expiresAt'] ?? '') > clock(), 'ACCOUNT114_CHALLENGE')
      ensure(!usedChallenges.has(payload), 'ACCOUNT114_CHALLENGE')
      usedChallenges.add(payload)
      // Google's signature isn't looked at here: `sign-in.test.ts` has a service that does.
      const [, body = ''] = idToken.split('.')
      const claims = JSON.parse(Buffer.from(body, 'base64url').toString()) as Record<string, unknown>
      const isTheirs = claims['nonce'] === issued['nonce'] && Number(claims['exp']) * 1000 > clock()
      ensure(isTheirs && typeof claims['sub'] === 'string', 'ACCOUNT114_IDENTITY', 401)
      const email = typeof claims['email'] === 'string' ? claims['email'] : undefined
      return signedIn(begin(account(claims['sub'], email), installationKey as string))
    },
    refresh(value) {
      const { refreshToken, installationKey } = members(value, 'refreshToken', 'installationKey')
      const session = [...sessions].find(session => session.refreshToken === refreshToken)
      if (!session && usedRefreshes.has(String(refreshToken))) {
        // Somebody else has it too: nobody goes on with it.
        for (const other of sessions) if (usedRefreshes.has(`${other.sessionId} ${String(refreshToken)}`)) sessions.delete(other)
        refuse('ACCOUNT114_REFRESH_REPLAY', 401)
      }
      const isGood = session?.installationKey === installationKey && Date.parse(session?.refreshExpires ?? '') > clock()
      ensure(session && isGood, 'ACCOUNT114_SESSION_EXPIRED', 401)
      sessions.delete(session)
      usedRefreshes.add(session.refreshToken).add(`${session.sessionId} ${session.refreshToken}`)
      return signedIn(begin(session.accountId, session.installationKey, session.sessionId))
    },
  }

  // ---- Versions

  const headOf = ({ id, versions }: Company) => ({
    company: id,
    revision: versions.at(-1)?.revision ?? 0,
    digest: versions.at(-1)?.digest ?? null,
  })

  /** The records as they are on the sender's computer, with what it has sent before: only so does their digest prove anything. */
  function businessIn({ originals }: Company, snapshot: unknown): { digest: string; text: string } {
    ensure(isMembers(snapshot))
    const { format, version, fields } = snapshot
    if (format === 'ZRN-SYNC99-BUSINESS') {
      members(snapshot, 'format', 'version', 'fields')
      const text = JSON.stringify(snapshot)
      return { digest: hash('sha256', text), text }
    }
    const supported = faults.objectSnapshotVersion ?? 2
    const isStored = format === 'ZRN-SYNC99-OBJECT-RECORDS'
    ensure(isStored ? supported === 2 : format === 'ZRN-SYNC99-OBJECTS' && supported > 0)
    members(snapshot, 'format', 'version', 'contentDigest', isStored ? 'recordBytes' : 'expandedBytes', 'fields')
    const full = (value: unknown): unknown => {
      if (Array.isArray(value)) return value.map(full)
      if (!isMembers(value)) return value
      const { format, sha, bytes, mime, category, encoding, local } = value
      if (format !== `ZRN-CLOUD-OBJECT-${isStored ? 2 : 1}`)
        return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, full(member)]))
      const original = originals.get(String(sha))
      const isHeld = original && !original.trashed && original.bytes.length === bytes && original.mime === mime
      ensure(isHeld && CATEGORIES.includes(String(category)), 'ACCOUNT114_STORAGE_MISSING')
      if (local === true) return { format: 'ZRN-LOCAL-OBJECT-1', sha, bytes, mime }
      return (encoding === 'data-url' ? `data:${original.mime};base64,` : '') + original.bytes.toString('base64')
    }
    const text = JSON.stringify({ format: 'ZRN-SYNC99-BUSINESS', version, fields: full(fields) })
    const digest = hash('sha256', text)
    ensure(digest === snapshot['contentDigest'], 'ACCOUNT114_DIGEST')
    ensure(Buffer.byteLength(text) === snapshot[isStored ? 'recordBytes' : 'expandedBytes'], 'ACCOUNT114_DIGEST')
    return { digest, text }
  }

  function push(company: Company, value: unknown): Json {
    const { operationId, baseRevision, baseDigest, snapshot } = members(value, 'operationId', 'baseRevision', 'baseDigest', 'snapshot')
    ensure(matches(/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/, operationId) && whole(baseRevision))
    ensure(baseRevision === 0 ? baseDigest === null : matches(DIGEST, baseDigest))
    const known = company.answers.get(operationId)
    if (known) return known
    const { digest, text } = businessIn(company, snapshot)
    ensure(text.length <= LARGEST, 'ACCOUNT114_TOO_LARGE', 413)
    const head = headOf(company)
    const isNext = head.revision === baseRevision && head.digest === baseDigest
    if (isNext) {
      const bytes = Buffer.byteLength(JSON.stringify(snapshot))
      company.versions.push({ revision: baseRevision + 1, digest, snapshot, bytes, created: clock() })
    }
    const answer = { status: isNext ? 'saved' : 'conflict', ...headOf(company) }
    company.answers.set(operationId, answer)
    return answer
  }

  // ---- Originals

  function reservationOf({ reservations }: Company, request: unknown): Reservation {
    const found = reservations.get(String(request))
    ensure(found, 'ACCOUNT114_STORAGE_REQUEST', 404)
    ensure(found.isComplete || found.expires > clock(), 'ACCOUNT114_STORAGE_EXPIRED', 410)
    return found
  }

  function reserve(company: Company, value: unknown) {
    const { request, sha, bytes, mime, category } = members(value, 'request', 'sha', 'bytes', 'mime', 'category')
    ensure(matches(/^m1_[\da-f]{64}$/, request) && matches(DIGEST, sha) && whole(bytes, 1, 10 * MIB))
    ensure(MIMES.includes(String(mime)) && CATEGORIES.includes(String(category)))
    const held = company.originals.get(sha)
    if (held) {
      ensure(held.bytes.length === bytes && held.mime === mime)
      delete held.trashed
      return { state: 'deduplicated', request, cloudReady: true }
    }
    const known = company.reservations.get(request)
    if (known) {
      ensure(known.sha === sha && known.bytes === bytes)
      reservationOf(company, request)
      if (known.isUnconfirmed) return { state: 'complete', request, cloudReady: false }
    } else {
      const reservation = { sha, bytes, mime: mime as string, category: category as string }
      company.reservations.set(request, { ...reservation, expires: clock() + 15 * MINUTE, pieces: [], isComplete: false })
    }
    return { state: 'pending', request, cloudReady: false }
  }

  function chunk(company: Company, { request, offset, data }: Json) {
    const reservation = reservationOf(company, request)
    ensure(whole(offset) && typeof data === 'string')
    // Whoever was cut off begins anew.
    if (offset === 0) reservation.pieces = []
    const held = reservation.pieces.reduce((sum, { length }) => sum + length, 0)
    const piece = Buffer.from(data, 'base64')
    const isNext = offset === held && piece.length === Math.min(MIB, reservation.bytes - offset) && piece.toString('base64') === data
    ensure(isNext, 'ACCOUNT114_STORAGE_ORDER', 409)
    reservation.pieces.push(piece)
    return { received: held + piece.length }
  }

  function complete(company: Company, { request }: Json) {
    const reservation = reservationOf(company, request)
    const { sha, mime, category, pieces, bytes } = reservation
    const whole = Buffer.concat(pieces)
    ensure(whole.length === bytes && hash('sha256', whole) === sha, 'ACCOUNT114_STORAGE_INTEGRITY', 409)
    if (faults.storeIsSilent) reservation.isUnconfirmed ??= true
    ensure(!reservation.isUnconfirmed, 'ACCOUNT114_STORAGE_PROVIDER_REVIEW', 409)
    reservation.isComplete = true
    if (!company.originals.has(sha)) company.originals.set(sha, { bytes: whole, mime, category, created: clock() })
    return { sha, bytes, cloudReady: true }
  }

  function recover(company: Company, { request }: Json) {
    reservationOf(company, request).isUnconfirmed = false
    return { cloudReady: false, providerWrites: 0, providerDeletes: 0 }
  }

  function download({ originals }: Company, { sha, offset }: Json) {
    const original = originals.get(String(sha))
    ensure(original && whole(offset, 0, original.bytes.length - 1), 'ACCOUNT114_STORAGE_MISSING', 404)
    const data = original.bytes.subarray(offset, offset + MIB).toString('base64')
    return { sha, mime: original.mime, total: original.bytes.length, data }
  }

  function summary(accountId: string) {
    const own = [...companies.values()].filter(({ members }) => members.get(accountId) === 'owner')
    const rows = own.map(({ id, name, versions }) => ({
      company: id,
      name,
      bytes: versions.reduce((sum, { bytes }) => sum + bytes, 0),
    }))
    const objects = own.flatMap(({ id, name, originals }) => {
      const all = [...originals.values()]
      return CATEGORIES.flatMap(category =>
        ([0, 1] as const).flatMap(trashed => {
          const some = all.filter(original => original.category === category && Number(original.trashed !== undefined) === trashed)
          const bytes = some.reduce((sum, original) => sum + original.bytes.length, 0)
          return some.length ? [{ company: id, name, category, trashed, bytes }] : []
        }),
      )
    })
    const sum = (list: { bytes: number }[]) => list.reduce((sum, { bytes }) => sum + bytes, 0)
    const waiting = own.flatMap(({ reservations }) => [...reservations.values()].filter(one => !one.isComplete && one.expires > clock()))
    const [recordBytes, objectBytes, reservedBytes] = [sum(rows), sum(objects), sum(waiting)]
    const usedBytes = recordBytes + objectBytes
    const ratio = (usedBytes + reservedBytes) / INCLUDED
    const availableBytes = Math.max(0, INCLUDED - usedBytes - reservedBytes)
    return {
      includedBytes: INCLUDED,
      extraBytes: 0,
      totalBytes: INCLUDED,
      availableBytes,
      recordBytes,
      objectBytes,
      usedBytes,
      reservedBytes,
      pending: waiting.length,
      warning: ratio >= 1 ? 100 : ratio >= 0.95 ? 95 : ratio >= 0.8 ? 80 : 0,
      uploadsAllowed: availableBytes > 0,
      environment: live ? 'production' : 'staging',
      countsTrash: true,
      countsRetainedVersions: true,
      companies: rows,
      objects,
    }
  }

  // ---- Cleaning up: only old versions, and originals that none of the kept ones names

  const KEPT_VERSIONS = 3
  const TRASH_DAYS = 30
  const PAGE = 25

  function cleanupItems(company: Company, kind: unknown) {
    const texts = company.versions.map(({ snapshot }) => JSON.stringify(snapshot))
    const rows =
      kind === 'version'
        ? company.versions.map((version, i) => ({
            id: String(version.revision),
            held: version,
            bytes: version.bytes,
            category: 'records',
            reason: i >= company.versions.length - KEPT_VERSIONS ? 'latest-recovery-version' : '',
          }))
        : [...company.originals].map(([sha, original]) => ({
            id: sha,
            held: original,
            bytes: original.bytes.length,
            category: original.category,
            reason: texts.some(text => text.includes(sha)) ? 'referenced-by-retained-records' : '',
          }))
    return rows.map(({ id, held, bytes, category, reason }) => {
      const isTrashed = held.trashed !== undefined
      const isProtected = reason !== ''
      const item = {
        kind,
        id,
        bytes,
        category,
        created: held.created,
        trashed: isTrashed,
        purgeAfter: held.trashed === undefined ? null : held.trashed + TRASH_DAYS * 24 * 60 * MINUTE,
        protected: isProtected,
        reason,
        canTrash: !isProtected && !isTrashed,
        canRestore: isTrashed,
        canPurge: isTrashed && !isProtected,
      }
      return { held, item: { ...item, review: hash('sha256', JSON.stringify(item)) } }
    })
  }

  function cleanupPage(company: Company, input: unknown) {
    const { after, kind } = members(input, 'after', 'kind')
    ensure(['original', 'version'].includes(String(kind)))
    const items = cleanupItems(company, kind).map(({ item }) => item)
    const from = after === '' ? 0 : items.findIndex(({ id }) => id === after) + 1
    const page = items.slice(from, from + PAGE)
    return {
      version: 1,
      environment: 'staging',
      company: company.id,
      kind,
      items: page,
      next: from + PAGE < items.length ? page.at(-1)?.id : null,
      inventoryPending: 0,
      retentionDays: TRASH_DAYS,
      keepVersions: KEPT_VERSIONS,
      backupAvailable: true,
      countsTrash: true,
    }
  }

  function cleanUp(company: Company, input: unknown) {
    const { action, id, kind, review, confirm } = members(input, 'action', 'confirm', 'id', 'kind', 'review')
    const found = cleanupItems(company, kind).find(({ item }) => item.id === id)
    ensure(confirm === true && found && found.item.review === review, 'ACCOUNT114_CLEANUP_CHANGED', 409)
    const { held, item } = found
    const allowed: Record<string, boolean> = { trash: item.canTrash, restore: item.canRestore, purge: item.canPurge }
    ensure(allowed[String(action)], 'ACCOUNT114_CLEANUP_CHANGED', 409)
    if (action === 'trash') held.trashed = clock()
    if (action === 'restore') delete held.trashed
    if (action === 'purge') {
      if (kind === 'original') company.originals.delete(String(id))
      else company.versions = company.versions.filter(version => version !== held)
    }
    const isPurge = action === 'purge'
    return { action, kind, id, releasedBytes: isPurge ? item.bytes : 0, recoveryAvailable: !isPurge, operatorBackupPreserved: isPurge }
  }

  // ---- What a signed-in installation may ask

  const team = teamService(companies, accountId => accounts.get(accountId)?.email)

  const personal: Record<string, (session: Session, value: unknown) => object> = {
    ...team.personal,
    context: ({ accountId }, value) => members(value) && contextOf(accountId),
    logout(session) {
      sessions.delete(session)
      return {}
    },
    'create-company'({ accountId }, value) {
      const { name, requestId } = members(value, 'name', 'requestId')
      ensure(typeof name === 'string' && name.trim() !== '' && name.length <= 80 && matches(ID, requestId))
      ensure(accounts.get(accountId)?.canCreate, 'ACCOUNT114_CREATION_DISABLED', 403)
      const own = `${accountId} ${requestId}`
      const id = created.get(own) ?? `company-${randomBytes(6).toString('hex')}`
      if (!created.has(own)) addCompany(id, name, accountId)
      created.set(own, id)
      return { company: companiesOf(accountId).find(company => company.id === id) }
    },
    'storage-summary': ({ accountId }, value) => members(value) && summary(accountId),
  }

  /** `owner`: nobody else may. */
  const ofCompany: Record<string, { owner?: true; more?: readonly string[]; work(company: Company, value: Json, who: Session): object }> = {
    ...team.ofCompany,
    head: { work: headOf },
    pull: { work: company => ({ ...headOf(company), snapshot: company.versions.at(-1)?.snapshot ?? null }) },
    push: { more: ['change'], work: (company, { change }) => push(company, change) },
    'storage-reserve': { more: ['upload'], work: (company, { upload }) => reserve(company, upload) },
    'storage-chunk': { more: ['request', 'offset', 'data'], work: chunk },
    'storage-complete': { more: ['request'], work: complete },
    'storage-recover-upload': { owner: true, more: ['request'], work: recover },
    'storage-download': { more: ['sha', 'offset'], work: download },
    'storage-cleanup-review': { owner: true, more: ['input'], work: (company, { input }) => cleanupPage(company, input) },
    'storage-cleanup-apply': { owner: true, more: ['input'], work: (company, { input }) => cleanUp(company, input) },
  }

  function addCompany(id: string, name: string, owner: string): Company {
    const company: Company = {
      id,
      name,
      members: new Map([[owner, 'owner']]),
      versions: [],
      answers: new Map(),
      originals: new Map(),
      reservations: new Map(),
    }
    companies.set(id, company)
    return company
  }

  interface Asked {
    route: string
    value: unknown
    accessToken?: string | undefined
    installationKey?: string | undefined
  }

  function work({ route, value, accessToken, installationKey }: Asked): object {
    const withoutSession = open[route]
    if (withoutSession) {
      ensure(accessToken === undefined && installationKey === undefined)
      return withoutSession(value)
    }
    const session = [...sessions].find(session => session.accessToken === accessToken)
    const isCurrent = session && Date.parse(session.accessExpires) > clock() && session.installationKey === installationKey
    ensure(session && isCurrent, 'ACCOUNT114_SESSION_EXPIRED', 401)
    const own = personal[route]
    if (own) return own(session, value)
    const about = ofCompany[route]
    ensure(about, 'ACCOUNT114_ROUTE', 404)
    const given = members(value, 'company', ...(about.more ?? []))
    const company = companies.get(String(given['company']))
    const role = company?.members.get(session.accountId)
    ensure(company && role && (!about.owner || role === 'owner'), 'ACCOUNT114_FORBIDDEN', 403)
    return about.work(company, given, session)
  }

  interface Answered {
    status: number
    body: string
  }

  /** Nothing: the connection breaks. */
  async function respond(request: Asked): Promise<Answered | undefined> {
    const { route } = request
    asked.push(route)
    const delay = faults.delay?.(route) ?? 0
    if (delay) await wait(delay)
    if (faults.cuts?.(route)) return undefined
    try {
      const result = structuredClone(route === 'capabilities' && live ? CAPABILITIES : work(request)) as Record<string, unknown>
      const spoiled = faults.spoils?.(route, result) ?? result
      return faults.drops?.(route) ? undefined : { status: 200, body: JSON.stringify({ result: spoiled }) }
    } catch (error) {
      if (!(error instanceof Refused)) throw error
      return { status: error.status, body: JSON.stringify({ error: error.message }) }
    }
  }

  return {
    faults,
    asked,
    companies,
    account,
    addCompany,

    /** For a server: see `serve` and `internet`. */
    answer({ method, url = '', headers }: IncomingMessage, reply: ServerResponse, body: Buffer): void {
      const prefix = `/pilot99/${live ? 'commerce-live/' : ''}desktop/`
      const route = url.startsWith(prefix) ? url.slice(prefix.length) : ''
      const isGet = route === 'capabilities'
      const isSound =
        (isGet ? method === 'GET' && body.length === 0 : method === 'POST' && headers['content-type'] === 'application/json') &&
        headers.connection === 'close' &&
        body.length <= LARGEST + 4096 &&
        (headers['x-zrn-archive-reader'] === '1') === ['pull', 'push'].includes(route)
      const accessToken = headers.authorization?.replace(/^Bearer /, '')
      const installationKey = headers['x-zrn-installation'] as string | undefined
      const answered = isSound
        ? respond({ route, value: isGet ? {} : JSON.parse(body.toString()), accessToken, installationKey })
        : Promise.resolve<Answered>({ status: 400, body: '{"error":"ACCOUNT114_REQUEST"}' })
      void answered.then(
        answer => {
          if (!answer) reply.destroy()
          else reply.writeHead(answer.status, { 'content-type': 'application/json' }).end(answer.body)
        },
        () => reply.destroy(),
      )
    },

    /** An account that is signed in on some computer, without a network. `transfers` fetches originals as the program does. */
    connect(accountId: string, transfers?: Pick<Companies, 'fetchOriginals'>): Pick<CloudAccount, 'rpc'> {
      const { accessToken, installationKey } = begin(accountId, hash('sha256', randomUUID()))
      const rpc: CloudAccount['rpc'] = async (route, value = {}, { check = () => {} } = {}) => {
        check()
        // Sessions end in minutes, and nobody renews this one.
        for (const session of sessions) if (session.accessToken === accessToken) session.accessExpires = at(10 * MINUTE)
        const answered = await respond({ route, value: JSON.parse(JSON.stringify(value)), accessToken, installationKey })
        check()
        if (!answered) throw failed('SYNC_NETWORK')
        const { result, error } = JSON.parse(answered.body) as { result?: Record<string, unknown>; error?: string }
        if (!result) throw failed(error ?? 'SYNC_RESPONSE', { httpStatus: answered.status })
        return route === 'pull' && transfers ? transfers.fetchOriginals(result, rpc) : result
      }
      return { rpc }
    },
  }
}

export type AccountService = ReturnType<typeof accountService>
