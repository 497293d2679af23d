import { refusal } from './refusal.ts'

const PNG = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]
const JPEG = [0xff, 0xd8, 0xff]
const [PDF, RIFF, WEBP] = ['%PDF-', 'RIFF', 'WEBP'].map(text => [...new TextEncoder().encode(text)]) as [number[], number[], number[]]

export const MIME_TYPES = ['application/pdf', 'image/png', 'image/jpeg', 'image/webp'] as const
type DocumentMime = (typeof MIME_TYPES)[number]

/** What a file is by its first bytes, whatever its name says; nothing where it is none of these. */
export function typeOf(file: Uint8Array): DocumentMime | undefined {
  const has = (bytes: readonly number[], at = 0) => bytes.every((byte, i) => file[at + i] === byte)
  if (has(PDF)) return 'application/pdf'
  if (has(PNG)) return 'image/png'
  if (has(JPEG)) return 'image/jpeg'
  if (has(RIFF) && has(WEBP, 8)) return 'image/webp'
  return undefined
}

export function detect(file: Uint8Array): DocumentMime {
  const type = typeOf(file)
  if (!type) throw refusal('Use a PDF, PNG, JPEG or WebP receipt.')
  return type
}
