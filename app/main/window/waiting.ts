import type { AppWindow, Host } from '../../host/host.ts'
import { html, source } from '../../shared/markup.ts'

const page = (text: string) => html`<!doctype html><title>ZRN Pane</title><style>
  :root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif }
  body { margin: 0; padding: 24px; display: grid; gap: 16px }
  h1, p { margin: 0 }
  h1 { font-size: 18px }
  progress { width: 100% }
</style><h1>ZRN Pane</h1><p role="status">${text}</p><progress aria-label="${text}"></progress>`

/** Says what takes so long before the program's own window comes; what is quick needs no words. The answer takes it away. */
export function waiting(host: Pick<Host, 'window'>, text: string, after = 2000): () => void {
  let box: AppWindow | undefined
  const timer = setTimeout(() => {
    box = host.window({ kind: 'preview', title: 'ZRN Pane', fixedTitle: true, bounds: { width: 520, height: 200 } })
    const shown = box
    shown.load({ html: source(page(text)) }).then(
      () => shown.show(),
      (error: Error) => console.error(error.message),
    )
  }, after)
  return () => {
    clearTimeout(timer)
    box?.destroy()
  }
}
