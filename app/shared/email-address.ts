import { refusal } from './refusal.ts'
import type { Text } from './texts/index.ts'

const ATOM = "[\\w!#$%&'*+\\-/=?^`{|}~]+"
const LABEL = '[a-z\\d](?:[a-z\\d-]{0,61}[a-z\\d])?'
const MAILBOX = new RegExp(`^(?=.{1,64}@)${ATOM}(?:\\.${ATOM})*@${LABEL}(?:\\.${LABEL})+$`, 'i')
const PLAIN = 'Enter one valid plain email address, for example name@example.com, without comments, names or routing syntax.'

/** Whether a value is one plain mailbox, and nothing that a mail server might read as two addresses or a command. */
export const valid = (value: unknown): value is string => typeof value === 'string' && value.length <= 254 && MAILBOX.test(value)

/** An address from a form, where it may be left empty. */
export function input(value: unknown, message: Text = PLAIN): string {
  const address = typeof value === 'string' ? value.trim() : ''
  if (address && !valid(address)) throw refusal(message)
  return address
}

/** An address that something is about to be sent to. */
export function assert(address: unknown): string {
  if (!valid(address)) throw refusal(PLAIN)
  return address
}
