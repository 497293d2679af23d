const MIB = 1024 * 1024

/** In bytes; `data` counts the characters of the sealed records as Base64, which makes 75 MiB of records exactly 100 MiB. */
export const LIMITS = Object.freeze({
  plaintext: 75 * MIB,
  data: 100 * MIB,
  file: 100 * MIB + 8192,
  receipt: 10 * MIB,
  photo: MIB,
  logo: 2 * MIB,
  workPhoto: 8 * MIB,
  workerDocument: 5 * MIB,
})

/** A small file can hold an enormous picture, which would take all memory once it is drawn. */
export const MOST_PIXELS = 16_000_000
