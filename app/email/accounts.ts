import { isDeepStrictEqual } from 'node:util'
import type { BusinessRecords, EmailDelivery, EmailMessage } from '../shared/records.ts'
import type { Letter, Submission } from './submission.ts'

/** Sends letters beside the mail server of the records, for whoever has connected an account of theirs. */
export interface Provider {
  /** How letters of the one who is signed in go out. None, while they have no account that is ready. */
  through(): EmailDelivery | undefined
  /** The account stands, but it isn't ready yet, or it is that of another user. */
  waits(through: EmailDelivery): boolean
  /**
   * Hands a letter over, once, and never throws. `mayLeave` is asked in the last moment, without a wait from there on: where it says
   * no, the letter is `stopped`.
   */
  submit(letter: Letter, through: EmailDelivery, signal: AbortSignal, mayLeave: () => boolean): Promise<Submission>
}

/** Whoever brings a provider puts it here when the program starts. */
export interface Providers {
  gmail?: Provider
  /**
   * The open company is on several computers: tells the others that a letter goes out from here, by its message. False: not now, they
   * can't be reached.
   */
  claimLetter?(id: string): Promise<boolean>
}

type WithServer = Pick<BusinessRecords, 'smtp'>

const throughServer = ({ smtp: { from, host, port, user } }: WithServer): EmailDelivery => ({
  provider: 'smtp',
  sender: from,
  host,
  port,
  user,
})
const hasServer = ({ smtp: { host, user, password, from } }: WithServer) => Boolean(host && user && password && from)

/** How a message that is confirmed now will go out. */
export const delivery = (records: WithServer, { gmail }: Providers = {}): EmailDelivery => gmail?.through() ?? throughServer(records)

/** Whether there is an account that can send. */
export const isReady = (records: WithServer, { gmail }: Providers = {}): boolean => Boolean(gmail?.through()) || hasServer(records)

/**
 * Whether a message can go out as it was approved: through that account and no other. It waits for one that isn't ready, and is
 * dropped only where that is gone, or is another one now.
 */
export function way({ delivery }: EmailMessage, records: WithServer, { gmail }: Providers = {}): 'open' | 'waits' | 'gone' {
  if (delivery?.provider === 'gmail') {
    if (isDeepStrictEqual(gmail?.through(), delivery)) return 'open'
    return gmail?.waits(delivery) ? 'waits' : 'gone'
  }
  if (!isDeepStrictEqual(delivery, throughServer(records))) return 'gone'
  return hasServer(records) ? 'open' : 'waits'
}
