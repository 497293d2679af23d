// A save or an opening handles the records of a business many times over, each time in buffers of megabytes. They would stay until
// the next collection, which hardly knows of them, and what a program has taken once it seldom gives back.

/** Buffers that are smaller may share their memory with others. */
const OWN = 128 * 1024

/**
 * Gives the memory of a buffer back at once, and leaves it empty. Only for whoever made it, and has handed it to nobody. Records lay in
 * it: what is only given back can be read until something else is written there.
 */
export function freeBuffer(bytes: Uint8Array): void {
  const { buffer } = bytes
  // Only what was used: the rest of it was never more than promised. What was given back before has no length any more.
  if (bytes.length) bytes.fill(0)
  if (buffer instanceof ArrayBuffer && buffer.byteLength >= OWN) buffer.transfer(0)
}
