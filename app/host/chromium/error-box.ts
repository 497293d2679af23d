import { html, source } from '../../shared/markup.ts'
import type { Host } from '../host.ts'
import { systemBox } from './windows/system-box.ts'

const page = (title: string, text: string) => html`<!doctype html><title>${title}</title><style>
  :root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif }
  body { margin: 0; padding: 24px; box-sizing: border-box; height: 100vh; display: flex; flex-direction: column; gap: 12px }
  h1 { margin: 0; font-size: 18px }
  p { margin: 0; white-space: pre-wrap; overflow: auto; flex: 1 }
  button { font: inherit; padding: 6px 28px; align-self: end }
</style><h1>${title}</h1><p>${text}</p><button autofocus>OK</button>`

/** A box without the program's look or language, for failures in which neither can be counted on. */
export async function errorBox(host: Host, title: string, text: string): Promise<void> {
  console.error(`${title}: ${text}`)
  try {
    await host.start()
  } catch {
    // Windows' users see no error stream.
    if (process.platform === 'win32') systemBox(title, text)
    return
  }
  const box = host.window({ kind: 'preview', title, bounds: { width: 520, height: 280 } })
  const closed = new Promise<void>(resolve => {
    box.on('closed', resolve)
  })
  try {
    await box.load({ html: source(page(title, text)) })
    box.show()
    box.focus()
    const read = box.evaluate(`new Promise(read => {
      document.querySelector('button').addEventListener('click', () => read())
      addEventListener('keydown', event => event.key === 'Escape' && read())
    })`)
    await Promise.race([closed, read])
  } catch {
    // The text stands on the error stream, too.
  } finally {
    box.destroy()
  }
}
