import { hash } from 'node:crypto'
import { freeBuffer } from '../shared/free-buffer.ts'
import { base64Length } from './aes.ts'

const names = new WeakMap<Uint8Array, string>()

/** A block is called by the digest of its sealed bytes: so everybody can tell whether he has it, and has it whole. */
export function nameOf(block: Uint8Array, name = names.get(block) ?? hash('sha256', block)): string {
  names.set(block, name)
  return name
}

const NO_BLOCKS = '[]}'

/** Sealed records as a store keeps them: most of them in blocks, which hardly change, and the envelope around. */
export class SealedVault {
  /** The envelope's text. Where there are blocks, it ends with an empty list of them. */
  readonly text: Buffer
  readonly blocks: readonly Uint8Array[]
  #whole: Buffer | undefined

  constructor(text: Buffer, blocks: readonly Uint8Array[] = []) {
    this.text = text
    this.blocks = blocks
  }

  /** How long the whole is. */
  get length(): number {
    const { text, blocks } = this
    return blocks.reduce((length, block) => length + base64Length(block.length) + '"",'.length, text.length - (blocks.length ? 1 : 0))
  }

  /** The content of a vault file. */
  get whole(): Buffer {
    this.#whole ??= this.blocks.length ? this.#join() : this.text
    return this.#whole
  }

  #join(): Buffer {
    const whole = Buffer.allocUnsafe(this.length)
    let at = this.text.copy(whole, 0, 0, this.text.length - NO_BLOCKS.length)
    for (const [i, block] of this.blocks.entries()) {
      const { buffer, byteOffset, length } = block
      at += whole.write(i ? ',"' : '["', at, 'latin1')
      at += whole.write(Buffer.from(buffer, byteOffset, length).toString('base64'), at, 'latin1')
      at += whole.write('"', at, 'latin1')
    }
    whole.write(']}', at, 'latin1')
    return whole
  }

  /** Gives its memory back, but for the blocks, which the next save takes over. */
  free(): void {
    for (const content of [this.text, this.#whole]) if (content) freeBuffer(content)
  }
}
