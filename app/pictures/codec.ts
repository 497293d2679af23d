import { type Host, inHiddenWindow } from '../host/host.ts'
import type { NativeImage } from '../records/documents/work-photo.ts'
import { MOST_PIXELS } from '../shared/storage-limits.ts'

type PageFunction = (...given: never[]) => unknown

// Typed for the page and its globals, so this side loads them without their types and only passes on their text.
const load = async (name: string) => (await import(`./page/${name}.ts`)) as { open: PageFunction; jpeg: PageFunction }
const { open, jpeg } = await load('codec')

const call = (run: PageFunction, ...given: unknown[]) => `(${String(run)})(${given.map(value => JSON.stringify(value)).join()})`

/**
 * Decodes a picture and lets work happen on it. A browser page of its own does that, which can reach nothing: pictures from
 * elsewhere are the oldest way into a program. Answers nothing where it is no complete picture or has too many pixels.
 */
export const withPicture = <T>(
  host: Host,
  file: Buffer,
  type: string,
  work: (picture: NativeImage) => T | Promise<T>,
): Promise<T | undefined> =>
  inHiddenWindow(host, { html: '<!doctype html>' }, async window => {
    const size = await window.evaluate(call(open, file.toString('base64'), type, MOST_PIXELS))
    if (!size) return undefined
    return work({
      ...(size as { width: number; height: number }),
      jpeg: async (...wanted) => Buffer.from((await window.evaluate(call(jpeg, ...wanted))) as string, 'base64'),
    })
  })
