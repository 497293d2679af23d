import { text } from '../records/helpers.ts'
import { valid } from '../shared/email-address.ts'
import { GMAIL_HOST } from '../shared/mail-servers.ts'
import type { Fields } from '../shared/operations/actions.ts'
import type { BusinessRecords, Smtp } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'

/** The password stays in the vault: the page never gets it back, so an empty field means the saved one. */
export function smtp(records: BusinessRecords, input: Fields<keyof Smtp>) {
  const [host, user, from] = [text(input.host, 1000), text(input.user, 160), text(input.from, 1000)]
  let password = typeof input.password === 'string' ? input.password.slice(0, 1000) : ''
  if (host.toLowerCase() === GMAIL_HOST && password) {
    password = password.replace(/\s/g, '')
    if (!/^[a-z]{16}$/i.test(password)) {
      throw refusal('Gmail requires the 16-letter app password from Google, not your normal Google password.')
    }
  }
  const saved = records.smtp
  // Otherwise the saved password would go to whatever server the new address names.
  if (!password && (host !== saved.host || user !== saved.user)) {
    throw refusal('Enter the app password again when changing the server or account.')
  }
  const port = Number(input.port)
  if (!/^[a-z\d.-]+$/i.test(host) || (port !== 465 && port !== 587) || !valid(from)) {
    throw refusal('Use a valid SMTP host, port 465 or 587 and sender address.')
  }
  records.smtp = { host, port, secure: port === 465, from, user, password: password || saved.password }
}
