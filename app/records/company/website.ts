import { refusal } from '../../shared/refusal.ts'
import { text } from '../helpers.ts'

/** A website from a form: empty, or an address that a browser opens. */
export function website(value: unknown): string {
  const typed = text(value, 200)
  if (!typed || /^https?:\/\/\S+$/i.test(typed)) return typed
  if (/^[a-z\d][a-z\d.-]*\.[a-z]{2,}(?:\/\S*)?$/i.test(typed)) return `https://${typed}`
  throw refusal('Enter a valid website URL.')
}
