import { bridge } from './bridge.ts'
import { chooseFiles } from './file-chooser.ts'
import { showMessage } from './message.ts'
import { find } from './paint.ts'

const dark = matchMedia('(prefers-color-scheme: dark)')
const followSystem = () => {
  document.body.dataset['theme'] = dark.matches ? 'dark' : 'light'
}
followSystem()
dark.addEventListener('change', followSystem)

bridge.onPayload(shown => {
  const { fontSize = '', ...look } = shown.look ?? {}
  document.documentElement.lang = shown.locale
  document.documentElement.style.setProperty('--user-font-size', fontSize)
  if (look['theme']) dark.removeEventListener('change', followSystem)
  Object.assign(document.body.dataset, look)
  document.title = shown.title
  find('main').hidden = false
  if ('choose' in shown) chooseFiles(shown)
  else showMessage(shown)
})
