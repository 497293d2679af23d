// A save or an opening handles the records of a business many times over, each time in buffers of megabytes. They would stay until
// the next collection, which hardly knows of them, and what a program has taken once it seldom gives back.

/** Buffers that are smaller may share their memory with others. */
const OWN = 128 * 1024

/** Gives the memory of a buffer back at once, and leaves it empty. Only for whoever made it, and has handed it to nobody. */
export function freeBuffer({ buffer }: Uint8Array): void {
  if (buffer instanceof ArrayBuffer && buffer.byteLength >= OWN) buffer.transfer(0)
}
