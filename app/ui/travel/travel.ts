// Working from a USB drive: the way out, the way home, and what every page says while a business is away.
import { actions as buttons, B, card, dot, icon, notice as box, pill, recordHead, submit, table, type Tone } from '../../shared/builders.ts'
import { attributes, html, type Markup, nothing } from '../../shared/markup.ts'
import type { ReturnReview } from '../../shared/operations/travel.ts'
import type { Text } from '../../shared/texts/index.ts'
import type { UsbProgress } from '../../shared/travel.ts'
import { identity } from '../common/identity.ts'
import { searchHelp } from '../common/help-search.ts'
import { isAdmin } from '../common/is-admin.ts'
import { paint, repaint } from '../common/paint.ts'
import { tripsOffered } from '../common/trips-offered.ts'
import type { Actions, Dialogs, FormValues, Forms, Modal, Pages, ScreenModule, UxContext } from '../context.ts'
import { confirm as system } from '../shell/system-messages.ts'

const isUsb = ({ state }: UxContext) => state.travel.mode === 'travel-usb'
/** What was done on the trip is in the office. */
const isOver = (ux: UxContext) => isUsb(ux) && ux.state.travel.status !== 'active'
const isAway = ({ state }: UxContext) => state.travel.mode === 'office' && state.travel.status === 'away'

export function notice(ux: UxContext): Markup {
  const { T, state } = ux
  const say = (title: Text, text: Text, warm: boolean, end?: Markup) =>
    box(html`<strong>${T(title)}</strong><small>${T(text)}</small>`, { warm, ...(end && { buttons: end }) })
  if (isAway(ux)) {
    const text = 'Office records are read-only until you return the USB work. Other businesses are available.'
    return say('This business is on USB', text, true, isAdmin(state) ? B('travel-open', T('Work on USB'), { class: 'small' }) : undefined)
  }
  if (!isUsb(ux)) return nothing
  return isOver(ux)
    ? say('This USB trip is finished', 'Use the office program to prepare a new trip. This copy is read-only.', true)
    : say('Working from USB', 'Save normally, exit completely, then safely eject the drive.', false)
}

function steps({ T }: UxContext, now: number): Markup {
  const all = ['Prepare USB', 'Work away', 'Return changes'] as const
  const toneOf = (i: number): Tone => (i < now ? 'green' : i === now ? 'blue' : 'neutral')
  return html`<ol class="row">${all.map((text, i) => html`<li class="row"${attributes({ 'aria-current': i === now && 'step' })}>${i > 0 && icon('next')}${pill(`${i + 1} · ${T(text)}`, toneOf(i))}</li>`)}</ol>`
}

/** Where the business is, as this page says it. */
const STANDS = {
  office: {
    title: 'Keep your work together',
    text: 'Choose your USB drive. The program and this business will be copied automatically, with your existing account, password and recovery protection.',
    badge: 'Office · ready',
    tone: 'green',
    step: 0,
  },
  away: {
    title: 'Ready to bring your work back?',
    text: 'Select the prepared USB folder. You will see a summary before any office records are changed.',
    badge: 'Away · office read-only',
    tone: 'amber',
    step: 1,
  },
  usb: {
    title: 'Your business travels with you',
    text: 'Use the same account and password as in the office. Save your work, exit the program, and return this folder from the office app.',
    badge: 'USB copy',
    tone: 'blue',
    step: 1,
  },
  over: { title: 'This USB trip is finished', text: null, badge: 'USB copy', tone: 'blue', step: 3 },
} as const satisfies Record<string, { title: Text; text: Text | null; badge: Text; tone: Tone; step: number }>

function page(ux: UxContext): Markup {
  const { T, head, state, dayAndTime } = ux
  const { preparedAt, lastDestination, lastReturnedAt } = state.travel
  const [usb, away] = [isUsb(ux), isAway(ux)]
  const { title, text, badge, tone, step } = STANDS[isOver(ux) ? 'over' : usb ? 'usb' : away ? 'away' : 'office']
  const details = [preparedAt && `${T('Prepared')}: ${dayAndTime(preparedAt)}`, lastDestination].filter(Boolean).join(' · ')
  const start = away
    ? [
        B('travel-return', T('Return USB work'), { class: 'primary' }),
        B('travel-cancel', T('Resume office without USB changes'), { class: 'danger' }),
      ]
    : B('travel-prepare', T('Prepare USB'), { class: 'primary' })
  return html`${head(T('Work on USB'), T('Take this business with you. Return your changes when you are back.'))}
    ${card([
      steps(ux, step),
      recordHead(T(title), details, { end: pill(T(badge), tone) }),
      text && html`<p>${T(text)}</p>`,
      away && html`<p>${dot(T('USB is ready. Open ZRNPane.exe on the drive.'), 'green')}</p>`,
      !usb && html`<div class="row">${start}</div>`,
      html`<ul class="muted">
        <li>${T('One business, one working copy at a time. Other businesses are not copied.')}</li>
        <li>${T('No cloud account is needed. Keep a separate encrypted backup.')}</li>
      </ul>`,
    ])}
    ${lastReturnedAt && html`<small>${T('Last return')}: ${dayAndTime(lastReturnedAt)}</small>`}`
}

export const pages = {
  travel: { label: 'Work on USB', right: 'backup.manage', only: tripsOffered, draw: page },
} satisfies Pages

// ---- Dialogs

const prepares = (modal: Modal) => modal['kind'] === 'prepare'

function confirmation(ux: UxContext, modal: Modal): Markup {
  const { T, state } = ux
  const { authMode, offlineConfigured, currentUser } = state
  if (prepares(modal) && authMode === 'google' && !offlineConfigured) {
    return currentUser.role === 'Owner'
      ? html`<p>${T('Open Access and set an offline password before preparing USB work.')}</p>
        ${buttons(B('travel-access', T('Access'), { class: 'primary' }), B('close', T('Cancel')))}`
      : html`<p>${T('Ask the business owner to set an offline password before preparing USB work.')}</p>`
  }
  const { content, missing } = identity(T, state)
  const text = prepares(modal)
    ? 'Choose a USB folder and keep it connected until preparation finishes. Office editing will pause for this business.'
    : 'USB changes will not be imported. The old USB trip cannot be returned later. Both copies are kept.'
  const send = prepares(modal)
    ? submit(T('Choose USB folder'), { disabled: missing })
    : submit(T('Resume office work'), { class: 'danger primary', disabled: missing })
  return html`<form data-form="travel-confirm">
    <p>${T(text)}</p>
    ${!prepares(modal) && html`<p>${T('If you sent invoices from the USB drive, increase “{next}” in the settings before you issue invoices here. Otherwise you will use the same numbers twice.', { next: T('Next number') })}</p>`}
    ${prepares(modal) && authMode === 'google' && html`<p>${T('Use your offline password to open the prepared USB copy.')}</p>`}
    ${content}${buttons(send, B('close', T('Cancel')))}
  </form>`
}

const reviewOf = (modal: Modal) => modal['review'] as ReturnReview

function review(ux: UxContext, modal: Modal): Markup {
  const { T, state } = ux
  const { destination, changes } = reviewOf(modal)
  const nameOf = ({ key, label }: ReturnReview['changes'][number]) =>
    key.endsWith('.order') ? T('{label} order', { label: T(label.replace(/ order$/, '') as Text) }) : T(label as Text)
  const hasChanged = ({ added, updated, removed }: ReturnReview['changes'][number]) => added + updated + removed > 0
  const changed = changes.filter(hasChanged)
  const same = changes.filter(line => !hasChanged(line))
  const columns = [
    { label: T('Records') },
    ...(['Added', 'Changed', 'Removed'] as const).map(text => ({ label: T(text), kind: 'number' as const })),
  ]
  const count = (value: number) => (value ? value : html`<span class="muted">0</span>`)
  const rows = changed.map(line => [
    html`<strong>${nameOf(line)}</strong>`,
    count(line.added),
    count(line.updated),
    line.removed ? pill(line.removed, 'red') : count(0),
  ])
  const { content, missing } = identity(T, state)
  return html`<form data-form="travel-confirm">
    <small>${destination}</small>
    ${changed.length > 0 && table(T('Review USB changes'), columns, rows)}
    ${same.length > 0 && html`<small>${T('No changes: {names}', { names: same.map(nameOf).join(', ') })}</small>`}
    <p>${T('Deleted invoices remain excluded from totals. Existing office accounts and local settings are kept. History from USB is preserved.')}</p>
    ${content}${buttons(submit(T('Confirm return'), { disabled: missing }), B('close', T('Cancel')))}
  </form>`
}

export const dialogs = {
  'travel-password': {
    title: ({ T }, modal) => T(prepares(modal) ? 'Prepare USB' : 'Resume office without USB changes'),
    draw: confirmation,
  },
  'travel-preview': {
    title: 'Review USB changes',
    draw: review,
    // The drive is free for others again, however the dialog ends.
    closing: ({ call }) => void call('usb-return-clear').catch(() => {}),
  },
} satisfies Dialogs

// ---- Progress, over everything: the program answers nothing else meanwhile

const PHASES: { readonly [P in UsbProgress['phase']]?: Text } = {
  planning: 'Preparing USB files…',
  copying: 'Copying program files…',
  verifying: 'Verifying copied files…',
  workspace: 'Preparing encrypted business records…',
  finalizing: 'Finishing safely…',
}

interface Panel {
  place: HTMLElement
  since: number
  clock: ReturnType<typeof setInterval>
  last?: UsbProgress
}

let panel: Panel | undefined

const MB = 1_048_576

function drawPanel({ T }: UxContext, { last, since }: Panel): Markup {
  const { phase, totalBytes = 0, copiedBytes = 0, copiedFiles = 0, totalFiles = 0 } = last ?? {}
  const percent = totalBytes > 0 ? Math.min(99, Math.floor((100 * copiedBytes) / totalBytes)) : 0
  const megabytes = (bytes: number) => (bytes / MB).toFixed(1)
  return html`<div class="question-back"><div class="question" role="status">
    <h2>${T((phase && PHASES[phase]) ?? 'Choose a USB folder to continue')}</h2>
    <progress value="${percent}" max="100" aria-label="${T('USB preparation progress')}"></progress>
    ${totalBytes > 0 && html`<p>${percent}% · ${copiedFiles} / ${totalFiles} ${T('files')} · ${megabytes(copiedBytes)} / ${megabytes(totalBytes)} MB</p>`}
    ${box(T('The first preparation may take several minutes. Keep the USB connected and wait for “USB is ready”.'), { warm: true })}
    <small>${T('Elapsed')}: ${T('{seconds} s', { seconds: Math.floor((Date.now() - since) / 1000) })}</small>
  </div></div>`
}

function closePanel() {
  clearInterval(panel?.clock)
  panel?.place.remove()
  panel = undefined
}

function openPanel(ux: UxContext) {
  closePanel()
  const place = document.createElement('div')
  document.body.append(place)
  const draw = () => panel && repaint(place, drawPanel(ux, panel))
  panel = { place, since: Date.now(), clock: setInterval(draw, 1000) }
  paint(place, drawPanel(ux, panel))
}

export const events = {
  'usb-progress'(ux, progress) {
    if (!panel) return
    // The last ones have nothing to count: what is shown stays.
    panel.last = { ...panel.last, ...progress, phase: PHASES[progress.phase] ? progress.phase : (panel.last?.phase ?? 'planning') }
    repaint(panel.place, drawPanel(ux, panel))
  },
} satisfies ScreenModule['events']

export const reset = closePanel

// ---- What buttons and forms do

async function confirm(ux: UxContext, { password }: FormValues) {
  const { modal, T } = ux
  if (!modal) return
  const identified = password === undefined ? {} : { password }
  if (modal.type === 'travel-preview') {
    const { state, usbMarked } = await ux.call('usb-return-merge', { token: reviewOf(modal).token, ...identified, confirm: true })
    ux.close()
    ux.receive(state)
    const unmarked =
      'Office changes were saved, but the USB completion marker could not be written. Do not continue work in the old USB copy.'
    if (usbMarked) ux.notify(T('USB changes returned. Office work is available.'))
    // What somebody does there from now on can't come home: that may not go away unread.
    else void system.tell(T('This USB trip is finished'), T(unmarked))
  } else if (prepares(modal)) {
    openPanel(ux)
    try {
      const prepared = await ux.call('usb-prepare', identified)
      if (!prepared) return
      ux.close()
      ux.receive(prepared.state)
      ux.notify(T('USB is ready. Open ZRNPane.exe on the drive.'))
    } finally {
      closePanel()
    }
  } else {
    const state = await ux.call('usb-trip-cancel', { ...identified, confirm: true })
    ux.close()
    ux.receive(state)
  }
}

export const forms = { 'travel-confirm': { draft: false, send: confirm } } satisfies Forms

export const actions = {
  'travel-open': { atOnce: true, leaves: 'page', do: ux => ux.navigate('travel') },
  'travel-access': {
    atOnce: true,
    leaves: 'page',
    do(ux) {
      ux.close()
      ux.navigate('access')
    },
  },
  'travel-prepare': { atOnce: true, do: ux => ux.open({ type: 'travel-password', kind: 'prepare' }) },
  'travel-cancel': { atOnce: true, do: ux => ux.open({ type: 'travel-password', kind: 'cancel' }) },
  async 'travel-return'(ux) {
    const found = await ux.call('usb-return-open')
    if (found) ux.open({ type: 'travel-preview', review: found })
  },
  'wf-how': { only: (_, id) => id === 'travel', atOnce: true, do: ux => searchHelp(ux, 'USB') },
} satisfies Actions
