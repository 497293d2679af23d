import { B } from '../../shared/builders.ts'
import { type Content, html, nothing } from '../../shared/markup.ts'
import { type Code, message } from '../../shared/error-messages.ts'
import type { Refusal } from '../../shared/refusal.ts'
import { paint } from '../common/paint.ts'
import type { Messages, Shell } from './shell.ts'

const SHOWN_FOR = 6500
/** Refused only because the business works offline. */
const NEEDS_INTERNET = new Set<string>(['INSTRUCTIONS_OFFLINE', 'SMTP_TEST_OFFLINE'] satisfies Code[])

/** A short tone. A computer without sound stays silent. */
function sound(frequency: number) {
  try {
    const audio = new AudioContext()
    const [tone, volume] = [audio.createOscillator(), audio.createGain()]
    tone.frequency.value = frequency
    volume.gain.setValueAtTime(0.035, audio.currentTime)
    volume.gain.exponentialRampToValueAtTime(0.001, audio.currentTime + 0.13)
    tone.connect(volume).connect(audio.destination)
    tone.addEventListener('ended', () => void audio.close())
    tone.start()
    tone.stop(audio.currentTime + 0.14)
  } catch {}
}

export function messages(shell: Shell): Messages {
  const { page } = shell
  let hiding: ReturnType<typeof setTimeout> | undefined
  const show = (text: string, failed: boolean, wayOn?: Content) => {
    if (page.state?.data.preferences.sounds) sound(failed ? 240 : 660)
    const root = document.querySelector('#toastroot')
    paint(root, html`<div class="toast">${text}${wayOn}</div>`)
    clearTimeout(hiding)
    hiding = setTimeout(() => paint(root, nothing), SHOWN_FOR)
  }
  // What `call` throws is in the user's words already; other errors are looked up like those of the main side.
  const inWords = (error: unknown) => {
    const { message: text, code, template, values } = error as Refusal
    return code ? text : message({ error: text, ...(template && values && { template, values }) }, page.lang)
  }
  return {
    toast: text => show(text, /error|invalid|ошиб/i.test(text)),
    inWords,
    showFailure(error) {
      const { code = '' } = error as Refusal
      const mayAllow = NEEDS_INTERNET.has(code) && page.state?.data.preferences.offline && shell.allowed('settings.manage')
      show(inWords(error), true, mayAllow && B('x-internet-mode', shell.T('Allow internet'), { class: 'small' }))
    },
  }
}
