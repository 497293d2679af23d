import { refusal } from '../../shared/refusal.ts'
import { websiteAddress } from '../../shared/website.ts'
import { text } from '../helpers.ts'

/** A website from a form: empty, or an address that a browser opens. */
export function website(value: unknown): string {
  const typed = text(value, 200)
  const address = typed && websiteAddress(typed)
  if (address === undefined) throw refusal('Enter a valid website URL.')
  return address
}
