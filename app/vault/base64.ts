/** The bytes of a stored Base64 text, or nothing unless there are exactly as many as there must be. */
export function decoded(text: unknown, length: number): Buffer | undefined {
  const bytes = Buffer.from(typeof text === 'string' ? text : '', 'base64')
  return bytes.length === length ? bytes : undefined
}
