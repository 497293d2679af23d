// How much of the account's storage is used. One allowance holds for all companies of its Owner.
import { B, fold, headline, items, notice, portions, sums, type Tone, topic } from '../../shared/builders.ts'
import type { CloudStorage } from '../../shared/cloud.ts'
import { validateStorage } from '../../shared/cloud-storage.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { accountId, cloudOffered } from '../common/cloud-offered.ts'
import { allowInternet } from '../common/internet.ts'
import { sizeText } from '../common/size-text.ts'
import type { Actions, UxContext } from '../context.ts'

/** As the service told it last, to this user of this business. */
interface Known {
  scope: string
  summary?: CloudStorage | undefined
  checked?: Date | undefined
  busy?: boolean
  failed?: boolean
}
let known: Known | undefined
/** Somebody is looking at it. */
let isShown = false

export function reset() {
  known = undefined
  isShown = false
}

const isLive = ({ state }: UxContext) => state.releaseEnvironment === 'live'
const isOwner = ({ state }: UxContext) => state.currentUser.role === 'Owner'
const isOffline = ({ D }: UxContext) => D().preferences.offline

function current(ux: UxContext): Known {
  const scope = JSON.stringify([ux.state.releaseEnvironment, accountId(ux.state), ux.currentAccessScope()])
  if (known?.scope !== scope) known = { scope }
  return known
}

/** Asks the service. An answer for somebody who is gone, or that comes after the switch to Offline, changes nothing. */
export async function refresh(ux: UxContext) {
  const own = current(ux)
  if (own.busy || !isOwner(ux) || !accountId(ux.state) || isOffline(ux)) return
  own.busy = true
  ux.paint()
  const take = (next: Partial<Known>) => known === own && !isOffline(ux) && Object.assign(own, next)
  try {
    const summary = validateStorage(await ux.call('cloud-storage-status'), isLive(ux) ? 'production' : 'staging')
    take({ summary, checked: new Date(), failed: false })
  } catch {
    take({ summary: undefined, checked: undefined, failed: true })
  }
  own.busy = false
  if (known === own) ux.paint()
}

/** Whoever comes to the page wants to know how it is now. Where the service couldn't be asked yet, it is as soon as that goes. */
export const mount = (ux: UxContext) => {
  const hasCome = !isShown
  isShown = document.querySelector('[data-cloud-storage]') !== null
  const { summary, failed } = known ?? {}
  return isShown && (hasCome || (!summary && !failed)) ? refresh(ux) : undefined
}

/** The part of the Storage page that is about the cloud. */
export function panel(ux: UxContext): Markup | false {
  const { T, state, dayAndTime } = ux
  if (!cloudOffered(state) || !isOwner(ux)) return false
  const { summary, checked, busy } = current(ux)
  const at = checked && dayAndTime(checked)
  const text = at && html`${T('Last checked')}: <time datetime="${checked.toISOString()}">${at}</time>`
  const mayAsk = accountId(state) !== undefined && !isOffline(ux) && !busy
  return topic(
    T('Cloud storage'),
    text,
    html`<div class="stack" data-cloud-storage="${summary ? 'known' : 'unknown'}">
      ${summary ? usage(ux, summary) : html`<p role="status">${unknown(ux)}</p>`}
      <div class="row">${isOffline(ux) ? allowInternet(ux) : B('storage-refresh', T(busy ? 'Checking…' : 'Refresh storage'), { icon: 'update', disabled: !mayAsk })}</div>
    </div>`,
  )
}

function unknown(ux: UxContext) {
  const { T, state } = ux
  if (!accountId(state)) return T('Sign in with Google to view your cloud storage.')
  if (isOffline(ux)) return T('Turn off Offline mode to check storage usage.')
  const { failed, busy } = current(ux)
  if (busy) return T('Checking…')
  return T(failed ? 'Could not check storage usage. Try again.' : 'Check storage usage.')
}

const TONE: Readonly<Record<CloudStorage['warning'], Tone>> = { 0: 'blue', 80: 'amber', 95: 'amber', 100: 'red' }

function usage(ux: UxContext, summary: CloudStorage): Markup {
  const { T, locale } = ux
  const { usedBytes, reservedBytes, availableBytes, totalBytes, warning, uploadsAllowed, pendingDeletionBytes } = summary
  const size = (bytes: number) => sizeText(bytes, locale())
  const warm = { warm: true, role: 'status' } as const
  return html`${isOffline(ux) && notice(T('Offline: showing the last checked usage. Available space may have changed.'), warm)}
    ${
      warning === 100 &&
      notice(
        T(
          'Storage is full or above the current allowance. New cloud uploads are paused. Existing files and downloads are preserved. Local work remains available.',
        ),
        warm,
      )
    }
    ${
      (warning === 80 || warning === 95) &&
      notice(T('Storage has reached {percent}% of the allowance including uploads in progress.', { percent: warning }), warm)
    }
    ${!uploadsAllowed && warning === 0 && notice(T('New uploads are paused. Existing files are preserved.'), warm)}
    ${headline([[T('Available space'), size(availableBytes)]])}
    ${portions(Math.max(1, totalBytes, usedBytes + reservedBytes), [
      [usedBytes, TONE[warning]],
      [reservedBytes, 'neutral'],
    ])}
    ${sums([
      [T('Used'), size(usedBytes)],
      [T('Reserved for uploads'), size(reservedBytes)],
      [T('Total storage'), size(totalBytes)],
    ])}
    ${
      pendingDeletionBytes !== undefined &&
      html`<p role="status">${T('{size} is waiting for confirmed cloud deletion and still counts against your allowance. Use the cleanup review to retry.', { size: size(pendingDeletionBytes) })}</p>`
    }
    ${!isLive(ux) && details(ux, summary)}`
}

/** Only the test service is cleared out from here, so only there it matters whose is what. */
function details({ T, locale }: UxContext, summary: CloudStorage): Markup {
  const { includedBytes, recordBytes, objectBytes, companies, objects } = summary
  const size = (bytes: number) => sizeText(bytes, locale())
  const nameOf = (name: string | undefined) => name ?? T('Saved company')
  return fold(
    T('Usage by company and category'),
    html`${sums([
      [T('Included allowance'), size(includedBytes)],
      [T('Retained records and versions'), size(recordBytes)],
      [T('Original documents'), size(objectBytes)],
    ])}
    ${items([
      ...companies.map(({ name, bytes }) => ({ main: nameOf(name), details: T('retained records'), end: size(bytes) })),
      ...objects.map(({ name, category, trashed, bytes }) => ({
        main: nameOf(name),
        details: [T(category), trashed === 1 && ` · ${T('recovery trash')}`],
        end: size(bytes),
      })),
    ])}
    <p class="hint">${T('Recovery trash and retained versions count once. Operator backup replicas are not added to your allowance usage.')}</p>`,
    { value: T('Staging storage service') },
  )
}

export const actions = { 'storage-refresh': { atOnce: true, do: refresh } } satisfies Actions
