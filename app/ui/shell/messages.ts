import { B } from '../../shared/builders.ts'
import { type Content, html, nothing } from '../../shared/markup.ts'
import { type Code, message } from '../../shared/error-messages.ts'
import type { Refusal } from '../../shared/refusal.ts'
import { element, paint } from '../common/paint.ts'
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

const REFUSED = '[data-refused]'

/** What a refusal said stays readable at the buttons of the dialog or form that it concerns. The next message takes its place. */
function keepAt(part: Element | null, text: string) {
  const place = [...(part?.querySelectorAll('.actions') ?? [])].at(-1) ?? part
  place?.append(element(html`<small class="error" data-refused>${text}</small>`))
}

export function messages(shell: Shell): Messages {
  const { page } = shell
  let hiding: ReturnType<typeof setTimeout> | undefined
  const show = (text: string, failed: boolean, wayOn?: Content) => {
    if (page.state?.data.preferences.sounds) sound(failed ? 240 : 660)
    const root = document.querySelector('#toastroot')
    const { modal, activeSubmitForm: form } = page
    document.querySelector(REFUSED)?.remove()
    paint(root, html`<div class="toast">${text}${wayOn}</div>`)
    clearTimeout(hiding)
    const hide = () => {
      if (root?.contains(document.activeElement)) {
        // Somebody is about to press its button.
        hiding = setTimeout(hide, SHOWN_FOR)
        return
      }
      if (failed && page.modal === modal && root?.hasChildNodes())
        keepAt(modal ? document.querySelector('#modalroot .modalbody') : form, text)
      paint(root, nothing)
    }
    hiding = setTimeout(hide, SHOWN_FOR)
  }
  // What `call` throws is in the user's words already; other errors are looked up like those of the main side.
  const inWords = (error: unknown) => {
    const { message: text, code, template, values } = error as Refusal
    return code ? text : message({ error: text, ...(template && values && { template, values }) }, page.lang)
  }
  return {
    say(text) {
      const line = document.querySelector('#spoken')
      // The same text once more is news only if something has changed.
      if (line) line.textContent = line.textContent === text ? `${text}\u00a0` : text
    },
    toast: text => show(text, /error|invalid|ошиб/i.test(text)),
    inWords,
    showFailure(error) {
      const { code = '' } = error as Refusal
      const mayAllow = NEEDS_INTERNET.has(code) && page.state?.data.preferences.offline && shell.allowed('settings.manage')
      show(inWords(error), true, mayAllow && B('x-internet-mode', shell.T('Allow internet'), { class: 'small' }))
    },
  }
}
