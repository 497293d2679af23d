/** Where what lies in the program below. */
export const HEAD = 64
export const OPTIONAL = HEAD + 24
export const SECTIONS = OPTIONAL + 152
export const ENTRY = OPTIONAL + 144
export const TABLE = 1536

/** A Windows program with two sections and a signature, which is whatever a test wants. */
export function programWith(signature: string | Uint8Array): Buffer {
  const own = 8 + signature.length
  const room = Math.ceil(own / 8) * 8
  const bytes = Buffer.alloc(TABLE + room)
  bytes.write('MZ')
  bytes.writeUInt32LE(HEAD, 60)
  bytes.write('PE\0\0', HEAD)
  bytes.writeUInt16LE(2, HEAD + 6)
  bytes.writeUInt16LE(152, HEAD + 20)
  bytes.writeUInt16LE(0x20b, OPTIONAL)
  bytes.writeUInt32LE(512, OPTIONAL + 60)
  bytes.writeUInt32LE(TABLE, ENTRY)
  bytes.writeUInt32LE(room, ENTRY + 4)
  for (const [i, place] of [1024, 512].entries()) {
    bytes.writeUInt32LE(512, SECTIONS + 40 * i + 16)
    bytes.writeUInt32LE(place, SECTIONS + 40 * i + 20)
  }
  bytes.writeUInt32LE(own, TABLE)
  bytes.writeUInt16LE(0x0200, TABLE + 4)
  bytes.writeUInt16LE(2, TABLE + 6)
  Buffer.from(signature).copy(bytes, TABLE + 8)
  return bytes
}
