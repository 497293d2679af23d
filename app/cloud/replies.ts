// What the account service says of people and companies, checked before anything is believed.

import { failed } from '../google/diagnostics.ts'
import { isAccount } from '../google/bindings.ts'
import { isMembers } from '../records/helpers.ts'
import { isTime } from '../records/values.ts'
import { now } from '../shared/business-date.ts'
import type { CloudCompany } from '../shared/cloud.ts'

/** Of this installation with the service. */
export interface BackendSession {
  version: 2
  sessionId: string
  accountId: string
  installationKey: string
  accessToken: string
  refreshToken: string
  accessExpires: string
  refreshExpires: string
}

const MOST_COMPANIES = 100

export const invalidReply = () => failed('ACCOUNT114_RESPONSE')

export const isId = (value: unknown): value is string => typeof value === 'string' && /^[\w-]{1,80}$/.test(value)
export const isToken = (value: unknown): value is string => typeof value === 'string' && /^[\w-]{43}$/.test(value)

export const isLater = (time: string, milliseconds = 0) => Date.parse(time) - now().getTime() > milliseconds

/** Whoever opens what lies on this computer needs no session that still holds. */
export function sessionIn(value: unknown, installationKey: string, { lapsed = false } = {}): BackendSession {
  const { version, sessionId, accountId, installationKey: own, accessToken, refreshToken, ...times } = isMembers(value) ? value : {}
  const { accessExpires, refreshExpires } = times
  const isSound =
    version === 2 &&
    isId(sessionId) &&
    isAccount(accountId) &&
    own === installationKey &&
    isToken(accessToken) &&
    isToken(refreshToken) &&
    isTime(accessExpires) &&
    isTime(refreshExpires) &&
    (lapsed || isLater(refreshExpires))
  if (!isSound) throw invalidReply()
  return { version, sessionId, accountId, installationKey, accessToken, refreshToken, accessExpires, refreshExpires }
}

export function companyIn(value: unknown): CloudCompany {
  const { id, name, role } = isMembers(value) ? value : {}
  const isSound = isId(id) && typeof name === 'string' && name.trim() !== '' && name.length <= 80 && (role === 'owner' || role === 'admin')
  if (!isSound) throw invalidReply()
  return { id, name, role }
}

export function companiesIn(value: unknown): CloudCompany[] {
  if (!Array.isArray(value) || value.length > MOST_COMPANIES) throw invalidReply()
  const companies = value.map(companyIn)
  if (new Set(companies.map(({ id }) => id)).size !== companies.length) throw invalidReply()
  return companies
}

/** Which companies an account has, and what it may do. */
export interface Context {
  companies: CloudCompany[]
  canCreate: boolean
  enrolmentPending: boolean
  teamAccess: boolean
}

export function contextIn(value: Readonly<Record<string, unknown>>): Context {
  const { canCreate, enrolmentPending, teamAccess } = value
  const companies = companiesIn(value['companies'])
  if (typeof canCreate !== 'boolean') throw invalidReply()
  return { companies, canCreate, enrolmentPending: enrolmentPending === true, teamAccess: teamAccess === true }
}
