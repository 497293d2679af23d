// What ties a business on this computer to the Google account that opens it. A binding holds the key of its vault, so it lies only in
// the protected store; whatever reads one takes it through these checks.

import { hash, timingSafeEqual } from 'node:crypto'
import { fields } from '../records/helpers.ts'
import { isUuid } from '../records/values.ts'
import { failed } from './diagnostics.ts'
import { accountOf } from './proof.ts'

export interface PersonalBinding {
  version: 1
  accountId: string
  profileId: string
  installationId: string
  ownerId: string
  /** Of the vault, in base64. */
  key: string
  /** The business opens with it; before that it is being made or linked. */
  ready: boolean
  /** The recovery key of a business that was made for the account, until its user has saved it. */
  pendingRecovery?: string
}

const MOST = 100
const MEMBERS = ['accountId', 'installationId', 'key', 'ownerId', 'profileId', 'ready', 'version']

export const isAccount = (value: unknown): value is string => typeof value === 'string' && /^google_[0-9a-f]{64}$/.test(value)
const isVaultKey = (value: unknown): value is string => {
  if (typeof value !== 'string') return false
  const key = Buffer.from(value, 'base64')
  const isSound = key.length === 32 && key.toString('base64') === value
  key.fill(0)
  return isSound
}

const invalid = () => failed('ACCOUNT114_ONBOARDING_REQUEST')

/** A copy of a sound binding. */
export function binding(value: unknown): PersonalBinding {
  const given = fields(value)
  const { pendingRecovery, ...rest } = given
  const isSound =
    Object.keys(rest).toSorted().join() === MEMBERS.join() &&
    rest['version'] === 1 &&
    isAccount(rest['accountId']) &&
    (rest['profileId'] === 'legacy' || isUuid(rest['profileId'])) &&
    isVaultKey(rest['key']) &&
    isUuid(rest['ownerId']) &&
    isUuid(rest['installationId']) &&
    typeof rest['ready'] === 'boolean' &&
    (!('pendingRecovery' in given) || /^FLR2(-[0-9A-F]{8}){8}$/.test(String(pendingRecovery)))
  if (!isSound) throw invalid()
  return { ...given } as unknown as PersonalBinding
}

function list(value: unknown, name: (entry: PersonalBinding) => string): PersonalBinding[] {
  if (value === undefined || value === null) return []
  if (!Array.isArray(value) || value.length > MOST) throw invalid()
  const all = value.map(binding)
  if (new Set(all.map(name)).size !== all.length) throw invalid()
  return all
}

/** Those that open a business: at most one for each. */
export const bindings = (value: unknown) => list(value, ({ profileId }) => profileId)
/** Those that somebody has replaced; they are kept, since their keys may be the last ones. */
export const retiredBindings = (value: unknown) =>
  list(value, ({ accountId, profileId, installationId, ownerId, key }) => [accountId, profileId, installationId, ownerId, key].join('|'))

const identity = ({ accountId, profileId, installationId, ownerId, key, ready, pendingRecovery = '' }: PersonalBinding) =>
  [accountId, profileId, installationId, ownerId, key, ready, pendingRecovery].join('|')

export const isSame = (one: PersonalBinding, other: PersonalBinding) => identity(one) === identity(other)

/** Both lists after `expected` was retired. Doing it once more changes nothing. */
export function retire(active: PersonalBinding[], retired: PersonalBinding[], expected: PersonalBinding) {
  const found = active.find(({ profileId }) => profileId === expected.profileId)
  const isRetired = retired.some(other => isSame(other, expected))
  if (found ? !isSame(found, expected) : !isRetired) throw failed('GOOGLE_LOCAL_PROFILE_REVIEW_CHANGED')
  return {
    active: active.filter(other => other !== found),
    retired: isRetired ? retired : retiredBindings([...retired, expected]),
  }
}

/** A name that can be shown anywhere, or none: nothing in it may turn the text around it. */
export function displayName(value: unknown): string {
  if (typeof value !== 'string') return ''
  const name = value.normalize('NFC').trim().replace(/\s+/g, ' ')
  // oxlint-disable-next-line no-control-regex -- these are what it looks for
  return name.length <= 80 && !/[\u0000-\u001f\u007f\u202a-\u202e\u2066-\u2069]/.test(name) ? name : ''
}

/** The name in a token that the account service has just accepted, if it is the token of that account. */
export function verifiedName(idToken: unknown, accountId: string): string {
  try {
    if (typeof idToken !== 'string' || idToken.length > 16_000) return ''
    const { sub, name } = JSON.parse(Buffer.from(idToken.split('.')[1] ?? '', 'base64url').toString()) as Record<string, unknown>
    return typeof sub === 'string' && accountOf(sub) === accountId ? displayName(name) : ''
  } catch {
    return ''
  }
}

/** Whether a binding holds this vault key. */
export function isSameKey(kept: string, key: Uint8Array): boolean {
  const own = Buffer.from(kept, 'base64')
  const isSame = own.length === key.length && timingSafeEqual(own, key)
  own.fill(0)
  return isSame
}

/** How a vault key is remembered where it must not be read. */
export const keyHash = (key: Uint8Array) => hash('sha256', key)
