// The window's own scroll bars belong to the root element, which lies outside the theme: it is handed the theme's colours.

let last = ''

export function sync(): void {
  const { body, documentElement: root } = document
  if (!body) return
  const scheme = body.dataset['theme'] === 'dark' ? 'dark' : 'light'
  const styles = getComputedStyle(body)
  const [track, ink] = [styles.getPropertyValue('--canvas') || '#172336', styles.getPropertyValue('--muted') || '#95a8be']
  const next = [scheme, track, ink].join()
  if (next === last) return
  last = next
  root.dataset['colorScheme'] = scheme
  root.style.colorScheme = scheme
  root.style.setProperty('--viewport-scroll-track', track)
  root.style.setProperty('--viewport-scroll-ink', ink)
}

export function start() {
  sync()
  new MutationObserver(sync).observe(document.body, { attributeFilter: ['data-theme', 'data-comfort', 'data-visual-style'] })
}
