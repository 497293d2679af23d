import type { Encoding } from '../shared/client-import.ts'
import { refusal } from '../shared/refusal.ts'

const marked = (bytes: Uint8Array): Encoding | undefined => {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le'
  return bytes[0] === 0xfe && bytes[1] === 0xff ? 'utf-16be' : undefined
}

/** The text of a file, without its byte order mark. What is no valid UTF-8 was saved by an older Windows program. */
export function decode(bytes: Uint8Array, chosen?: Encoding): { text: string; encoding: Encoding } {
  const encoding = chosen ?? marked(bytes) ?? (isUtf8(bytes) ? 'utf-8' : 'windows-1252')
  const text = new TextDecoder(encoding).decode(bytes)
  // No table holds this character, and nearly every picture or program does.
  if (text.includes('\0')) throw refusal('Choose an XLSX or CSV file')
  return { text, encoding }
}

function isUtf8(bytes: Uint8Array): boolean {
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes)
    return true
  } catch {
    return false
  }
}
