// What the browser shows when Google sends it back to the program. It comes in two pieces over one connection: the page, which waits,
// and at the end the name of an outcome. Nothing of what Google sent stands in it, and it can load nothing.

import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { html, source } from '../shared/markup.ts'

const OUTCOMES = ['connected', 'synced', 'verified', 'confirmation', 'review', 'error', 'cancelled'] as const
export type Outcome = (typeof OUTCOMES)[number]
export const isOutcome = (value: unknown): value is Outcome => OUTCOMES.some(outcome => outcome === value)

type Pair = readonly [heading: string, message: string]
type Copy = Readonly<Record<Outcome | 'waiting', Pair> & Record<'tag' | 'close' | 'shortcut' | 'alternative' | 'hint' | 'noscript', string>>

/** Under the product's name, in every language. */
const FOOT = 'Invoices and accounts'

const en: Copy = {
  tag: 'GOOGLE SIGN-IN',
  waiting: ['Finishing sign-in…', 'ZRN Pane is checking your connection. Keep the application open.'],
  connected: ['You’re connected', 'Google sign-in is complete. Continue in ZRN Pane.'],
  synced: ['You’re connected', 'Your saved version is synchronized. Continue in ZRN Pane.'],
  verified: ['Google sign-in verified', 'Return to ZRN Pane to finish connecting your account.'],
  confirmation: ['One more step in ZRN Pane', 'Confirm whether you want to continue your active session on this computer.'],
  review: ['Continue in ZRN Pane', 'Google sign-in was verified. Check the connection status and any required actions in the application.'],
  error: ['Sign-in wasn’t completed', 'Return to ZRN Pane to see the details and try again.'],
  cancelled: ['Sign-in cancelled', 'You can return to ZRN Pane and start again when you’re ready.'],
  close: 'Close this tab:',
  shortcut: 'Ctrl+W',
  alternative: 'or × on the tab.',
  hint: 'Then select ZRN Pane on the taskbar.',
  noscript: 'Return to ZRN Pane to check the result. You may close this tab.',
}

const COPIES: Readonly<Record<string, Copy>> = {
  en,
  ru: {
    tag: 'ВХОД ЧЕРЕЗ GOOGLE',
    waiting: ['Завершение входа…', 'ZRN Pane проверяет подключение. Не закрывайте программу.'],
    connected: ['Подключение готово', 'Вход через Google выполнен. Продолжайте в ZRN Pane.'],
    synced: ['Подключение готово', 'Сохранённая версия синхронизирована. Продолжайте в ZRN Pane.'],
    verified: ['Вход через Google подтверждён', 'Вернитесь в ZRN Pane, чтобы закончить подключение учётной записи.'],
    confirmation: ['Ещё один шаг в ZRN Pane', 'Подтвердите, хотите ли вы продолжить текущий сеанс на этом компьютере.'],
    review: ['Продолжайте в ZRN Pane', 'Вход через Google подтверждён. Проверьте в программе состояние подключения и нужные действия.'],
    error: ['Вход не завершён', 'Вернитесь в ZRN Pane, чтобы узнать подробности и попробовать снова.'],
    cancelled: ['Вход отменён', 'Вы можете вернуться в ZRN Pane и начать снова, когда будете готовы.'],
    close: 'Закройте эту вкладку:',
    shortcut: 'Ctrl+W',
    alternative: 'или × на вкладке.',
    hint: 'Затем выберите ZRN Pane на панели задач.',
    noscript: 'Вернитесь в ZRN Pane, чтобы проверить результат. Эту вкладку можно закрыть.',
  },
  uk: {
    tag: 'ВХІД ЧЕРЕЗ GOOGLE',
    waiting: ['Завершення входу…', 'ZRN Pane перевіряє підключення. Не закривайте програму.'],
    connected: ['Підключення готове', 'Вхід через Google виконано. Продовжуйте в ZRN Pane.'],
    synced: ['Підключення готове', 'Збережену версію синхронізовано. Продовжуйте в ZRN Pane.'],
    verified: ['Вхід через Google підтверджено', 'Поверніться до ZRN Pane, щоб завершити підключення облікового запису.'],
    confirmation: ['Ще один крок у ZRN Pane', 'Підтвердьте, чи хочете ви продовжити поточний сеанс на цьому комп’ютері.'],
    review: ['Продовжуйте в ZRN Pane', 'Вхід через Google підтверджено. Перевірте в програмі стан підключення та потрібні дії.'],
    error: ['Вхід не завершено', 'Поверніться до ZRN Pane, щоб дізнатися подробиці та спробувати знову.'],
    cancelled: ['Вхід скасовано', 'Ви можете повернутися до ZRN Pane й почати знову, коли будете готові.'],
    close: 'Закрийте цю вкладку:',
    shortcut: 'Ctrl+W',
    alternative: 'або × на вкладці.',
    hint: 'Потім виберіть ZRN Pane на панелі завдань.',
    noscript: 'Поверніться до ZRN Pane, щоб перевірити результат. Цю вкладку можна закрити.',
  },
  de: {
    tag: 'GOOGLE-ANMELDUNG',
    waiting: ['Anmeldung wird abgeschlossen…', 'ZRN Pane prüft die Verbindung. Lassen Sie das Programm geöffnet.'],
    connected: ['Sie sind verbunden', 'Die Google-Anmeldung ist abgeschlossen. Fahren Sie in ZRN Pane fort.'],
    synced: ['Sie sind verbunden', 'Ihre gespeicherte Version ist synchronisiert. Fahren Sie in ZRN Pane fort.'],
    verified: ['Google-Anmeldung bestätigt', 'Kehren Sie zu ZRN Pane zurück, um das Verbinden Ihres Kontos abzuschließen.'],
    confirmation: ['Noch ein Schritt in ZRN Pane', 'Bestätigen Sie, ob Sie Ihre laufende Sitzung auf diesem Computer fortsetzen möchten.'],
    review: [
      'Fahren Sie in ZRN Pane fort',
      'Die Google-Anmeldung wurde bestätigt. Prüfen Sie im Programm den Verbindungsstatus und was noch zu tun ist.',
    ],
    error: ['Anmeldung nicht abgeschlossen', 'Kehren Sie zu ZRN Pane zurück, um die Einzelheiten zu sehen und es erneut zu versuchen.'],
    cancelled: ['Anmeldung abgebrochen', 'Sie können zu ZRN Pane zurückkehren und neu beginnen, sobald Sie möchten.'],
    close: 'Schließen Sie diesen Tab:',
    shortcut: 'Strg+W',
    alternative: 'oder × am Tab.',
    hint: 'Wählen Sie dann ZRN Pane in der Taskleiste.',
    noscript: 'Kehren Sie zu ZRN Pane zurück, um das Ergebnis zu prüfen. Diesen Tab können Sie schließen.',
  },
  pl: {
    tag: 'LOGOWANIE GOOGLE',
    waiting: ['Kończenie logowania…', 'ZRN Pane sprawdza połączenie. Nie zamykaj programu.'],
    connected: ['Połączono', 'Logowanie Google zostało ukończone. Kontynuuj w ZRN Pane.'],
    synced: ['Połączono', 'Zapisana wersja jest zsynchronizowana. Kontynuuj w ZRN Pane.'],
    verified: ['Logowanie Google potwierdzone', 'Wróć do ZRN Pane, aby dokończyć łączenie konta.'],
    confirmation: ['Jeszcze jeden krok w ZRN Pane', 'Potwierdź, czy chcesz kontynuować bieżącą sesję na tym komputerze.'],
    review: ['Kontynuuj w ZRN Pane', 'Logowanie Google zostało potwierdzone. Sprawdź w programie stan połączenia i wymagane czynności.'],
    error: ['Logowanie nie zostało ukończone', 'Wróć do ZRN Pane, aby zobaczyć szczegóły i spróbować ponownie.'],
    cancelled: ['Logowanie anulowane', 'Możesz wrócić do ZRN Pane i zacząć od nowa, kiedy zechcesz.'],
    close: 'Zamknij tę kartę:',
    shortcut: 'Ctrl+W',
    alternative: 'lub × na karcie.',
    hint: 'Następnie wybierz ZRN Pane na pasku zadań.',
    noscript: 'Wróć do ZRN Pane, aby sprawdzić wynik. Możesz zamknąć tę kartę.',
  },
}

let logo: string | undefined
/** Without it the page is only less pretty. */
function logoAddress(): string {
  if (logo === undefined) {
    try {
      logo = `data:image/png;base64,${readFileSync(join(import.meta.dirname, '../ui/brand-icon.png'), 'base64')}`
    } catch {
      logo = ''
    }
  }
  return logo
}

const STYLE = `
:root { color-scheme: dark; font: 16px/1.5 "Segoe UI", system-ui, sans-serif; background: #0e1726; color: #e8eef7 }
body { margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 1rem; box-sizing: border-box }
main { width: min(30rem, 100%); box-sizing: border-box; padding: clamp(1.25rem, 6vw, 2.5rem); background: #172336; border: 1px solid #2b3b54; border-radius: 16px }
header { display: flex; gap: .75rem; align-items: center; margin-bottom: 2rem }
header img { width: 2.75rem; height: 2.75rem }
header strong { font-size: 1.125rem } header i { color: #5b8def; font-style: normal }
small, header span, .tag { color: #a5b4c8; font-size: .875rem } header span { display: block }
.tag { letter-spacing: .08em }
h1 { margin: .25rem 0 .5rem; font-size: 1.625rem; line-height: 1.25 } p { margin: 0 }
#symbol { display: grid; place-items: center; width: 3rem; height: 3rem; margin: .75rem 0; border-radius: 50%; background: #24344d; font-size: 1.5rem }
#symbol[data-outcome="connected"], #symbol[data-outcome="synced"] { background: #1d5c3f; color: #c9f5dd }
#symbol[data-outcome="error"] { background: #6b4410; color: #ffe2b0 }
#return { margin-top: 1.5rem; padding-top: 1rem; border-top: 1px solid #2b3b54 } [hidden] { display: none }
kbd { padding: .1rem .45rem; border: 1px solid #4a5d7c; border-radius: 6px; background: #24344d; font: inherit }
`

/** Runs in the browser: first it takes the code out of the address and the history. */
const script = (copy: Copy) => `
try { history.replaceState(null, '', '/oauth/callback') } catch {}
const outcomes = ${json(Object.fromEntries(OUTCOMES.map(outcome => [outcome, copy[outcome]])))}
let done = false
globalThis.__zrnComplete = outcome => {
  if (done || !Object.hasOwn(outcomes, outcome)) return
  done = true
  const find = id => document.getElementById(id)
  const [heading, message] = outcomes[outcome]
  const good = outcome === 'connected' || outcome === 'synced'
  find('heading').textContent = heading
  find('message').textContent = message
  find('symbol').dataset.outcome = outcome
  find('symbol').textContent = good ? '✓' : outcome === 'error' ? '!' : '↗'
  document.title = 'ZRN Pane · ' + heading
  find('return').hidden = false
  if (good) setTimeout(() => window.close(), 1800)
}
`

/** No text can end the script that it stands in. */
const json = (value: unknown) => JSON.stringify(value).replaceAll('<', '\\u003c')

function requireNonce(nonce: string) {
  if (!/^[a-z\d+/]{22,44}={0,2}$/i.test(nonce)) throw new Error('Invalid page nonce')
}

/** The page that waits. It isn't finished: `end` comes over the same connection. */
export function begin({ language = 'en', nonce }: { language?: string | undefined; nonce: string }) {
  requireNonce(nonce)
  const known = Object.hasOwn(COPIES, language) ? language : 'en'
  const copy = COPIES[known] ?? en
  const policy = [
    "default-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
    `script-src 'nonce-${nonce}'`,
    `style-src 'nonce-${nonce}'`,
    'img-src data:',
    "connect-src 'none'",
  ]
  const image = logoAddress()
  const body = html`<body>
<main>
<header>${image && html`<img src="${image}" alt="">`}<div><strong>ZRN Pane<i aria-hidden="true">.</i></strong><span>${FOOT}</span></div></header>
<p class="tag">${copy.tag}</p>
<div role="status" aria-live="polite" aria-atomic="true">
<div id="symbol" aria-hidden="true">…</div>
<h1 id="heading">${copy.waiting[0]}</h1>
<p id="message">${copy.waiting[1]}</p>
<div id="return" hidden><p>${copy.close} <kbd>${copy.shortcut}</kbd> ${copy.alternative}</p><small>${copy.hint}</small></div>
</div>
<noscript><p>${copy.noscript}</p></noscript>
</main>
`
  return {
    headers: {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-store',
      Pragma: 'no-cache',
      'Referrer-Policy': 'no-referrer',
      'X-Content-Type-Options': 'nosniff',
      'X-Frame-Options': 'DENY',
      'Content-Security-Policy': policy.join('; '),
      Connection: 'close',
    },
    html: `<!doctype html>
<html lang="${known}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>ZRN Pane · Google</title>
<style nonce="${nonce}">${STYLE}</style>
</head>
${source(body)}<script nonce="${nonce}">${script(copy)}</script>
`,
  }
}

/** What ends the page, and tells how the sign-in went. */
export function end({ nonce, outcome }: { nonce: string; outcome: string }): string {
  requireNonce(nonce)
  return `<script nonce="${nonce}">__zrnComplete(${json(isOutcome(outcome) ? outcome : 'review')})</script>\n</body>\n</html>\n`
}
