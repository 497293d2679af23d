// What somebody allowed the program to do with their Gmail, as the protected store keeps it: one grant for each user of a business.

import { hash } from 'node:crypto'
import { now } from '../shared/business-date.ts'
import { failed } from './diagnostics.ts'
import { SEND_SCOPE } from './google.ts'
import type { Claims } from './proof.ts'

export interface TokenSet {
  access_token: string
  /** When the access token ends, in milliseconds. */
  expiry_date: number
  refresh_token?: string
  id_token?: string
  scope?: string
}

export interface Grant {
  accountId: string
  email: string
  verifiedAt: string
  expiresAt: string
  tokens: TokenSet
  /** Another one each time somebody connects: late work on an earlier grant must not touch the new one. */
  id: string
  reconnectRequired?: true
}

/** Under which a user's grant for a business is kept. Whoever knows the three can also take it away. */
export const grantKey = (installationId: string, businessId: string, userId: string): string =>
  hash('sha256', JSON.stringify([installationId, businessId, userId, 'gmail106']))

const isText = (value: unknown, longest: number): value is string => typeof value === 'string' && value !== '' && value.length <= longest

/** The tokens of an answer, and nothing else of it. */
export function tokenSet(answer: Readonly<Record<string, unknown>>): TokenSet {
  const { access_token, expiry_date, refresh_token, id_token, scope } = answer
  const isSound =
    isText(access_token, 16_384) &&
    Number.isSafeInteger(expiry_date) &&
    (expiry_date as number) > now().getTime() &&
    (!refresh_token || isText(refresh_token, 16_384)) &&
    (!id_token || isText(id_token, 16_000))
  if (!isSound) throw failed('GOOGLE_PROVIDER_REJECTED')
  return {
    access_token,
    expiry_date: expiry_date as number,
    ...(isText(refresh_token, 16_384) && { refresh_token }),
    ...(isText(id_token, 16_000) && { id_token }),
    ...(typeof scope === 'string' && scope && { scope: scope.slice(0, 2000) }),
  }
}

/** People can leave the box for sending unticked. */
export const maySend = ({ scope = '' }: TokenSet) => scope.split(' ').includes(SEND_SCOPE)

export const canSend = ({ reconnectRequired, tokens }: Grant) =>
  !reconnectRequired && (Boolean(tokens.refresh_token) || tokens.expiry_date > now().getTime()) && maySend(tokens)

/** The address that Google vouches for. All else that it says of somebody is checked by the proof. */
export function emailOf({ email, email_verified }: Claims): string {
  const isSound = email_verified === true && isText(email, 254) && /^[^\s@<>]+@[^\s@<>]+\.[^\s@<>]+$/.test(email)
  if (!isSound) throw failed('GOOGLE_IDENTITY_REJECTED')
  return email
}
