import { prepareBrowser } from './browser.ts'
import { buildPage } from './build-page.ts'

if (process.platform === 'linux' && !process.env['DISPLAY'] && !process.env['WAYLAND_DISPLAY']) {
  console.error('ZRN Pane opens a window and found no display. Without one, start it with:\n  xvfb-run -a npm start')
  process.exit(1)
}
prepareBrowser()
await buildPage()
const program = '../app/main.ts'
await import(program)
