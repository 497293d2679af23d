// New versions of the program: looked for, installed, and taken back. With the live service one click does it all.
import { actions as buttons, B, field, fold, icon, notice, select, statCards, submit } from '../../shared/builders.ts'
import { html, type Markup, nothing } from '../../shared/markup.ts'
import { downloadPage } from '../../shared/product.ts'
import { refusal } from '../../shared/refusal.ts'
import type { Text } from '../../shared/texts/index.ts'
import { type Phase, PHASES, type UpdateCheck, type UpdateProgress } from '../../shared/updates.ts'
import { allowInternet } from '../common/internet.ts'
import { updatesOffered } from '../common/updates-offered.ts'
import type { Actions, Dialogs, Forms, ScreenModule, UxContext } from '../context.ts'

interface View {
  found: UpdateCheck
  status?: 'preparing' | 'starting' | 'cancelled' | 'failed'
  /** Why nothing was installed. */
  reason?: string
  progress?: UpdateProgress
}

let view: View | undefined

export const reset = () => void (view = undefined)

const isLive = ({ state }: UxContext) => state.releaseEnvironment === 'live'

const mayManage = ({ allowed }: UxContext) => allowed('settings.manage')

function requireManager(ux: UxContext) {
  if (!mayManage(ux)) throw refusal('Ask the business Owner or Admin to manage updates.')
}

/** What is known while nobody has looked. */
const unknown = ({ state, D }: UxContext, more: Partial<UpdateCheck> = {}): UpdateCheck => ({
  current: state.appVersion,
  latest: null,
  configured: Boolean(D().preferences.updateUrl),
  rollbackAvailable: false,
  ...more,
})

/** Nobody has looked, and Offline still forbids it. */
const isHeldBack = ({ D }: UxContext, found: UpdateCheck) => found.offline && D().preferences.offline

const look = (ux: UxContext) => (isLive(ux) ? ux.call('update-check', { source: 'publisher' }) : ux.call('update-check'))

/** Looks for a new version; with the live service it is installed at once, after a question in a window of its own. */
async function update(ux: UxContext) {
  requireManager(ux)
  if (view?.status === 'preparing' || view?.status === 'starting') return
  const scope = ux.currentAccessScope()
  const found = await look(ux).catch(() => unknown(ux, { checkFailed: true }))
  if (ux.currentAccessScope() !== scope || !mayManage(ux)) return
  const { source, newer, checkFailed, latest, digest } = found
  const installs = isLive(ux) && source === 'publisher' && newer && !checkFailed && latest && digest
  const own: View = (view = { found, ...(installs && { status: 'preparing' }) })
  ux.open({ type: 'x5-update' })
  if (!installs) return

  const show = (change: Partial<View>) => view === own && Object.assign(own, change) && ux.refreshModal({}, 'x5-update')
  if (globalThis.ZRNExit?.inspect().dirty) {
    // It would be refused all the same, but only once all is downloaded.
    show({ status: 'failed', reason: ux.T('Save or discard unsaved changes before installing the update. No installer was started.') })
    return
  }
  try {
    show({ status: (await ux.call('update-online', { version: latest, digest })) ? 'starting' : 'cancelled' })
  } catch (error) {
    if (!show({ status: 'failed', reason: (error as Error).message })) throw error
  }
}

/** Takes what the main side tells of a download, unless it is late or about another release. */
function progressed(ux: UxContext, next: UpdateProgress) {
  if (view?.status !== 'preparing' || !mayManage(ux)) return
  const { found, progress } = view
  if (next.version !== found.latest || next.digest !== found.digest) return
  const order = ({ phase }: { phase: Phase }) => PHASES.indexOf(phase)
  const isFurther = !progress || order(next) > order(progress)
  const hasMore = next.phase === 'downloading' && progress?.phase === 'downloading' && (next.received ?? 0) > (progress.received ?? 0)
  if (!isFurther && !hasMore) return
  view.progress = next
  ux.refreshModal({}, 'x5-update')
}

export const events = { 'update-progress': progressed } satisfies ScreenModule['events']

const PHASE: Readonly<Record<Phase, Text>> = {
  confirming: 'Confirm installation in the separate window.',
  downloading: 'Downloading update…',
  verifying: 'Verifying the signed installer…',
  backup: 'Saving an encrypted backup…',
  installing: 'Opening the verified installer…',
}

function progressArea({ T }: UxContext, { status, reason, progress }: View): Markup {
  if (status === 'preparing') {
    const { phase, received = 0, total = 0 } = progress ?? {}
    const percent = total > 0 ? Math.floor((100 * received) / total) : 0
    const text = T(
      phase ? PHASE[phase] : 'Confirm installation in the separate window. Downloading and verification may take a few minutes.',
    )
    const isDownloading = phase === 'downloading'
    return html`${isDownloading && html`<progress value="${received}" max="${total}" aria-label="${T('Downloading update…')}"></progress>`}
      <p role="status"><strong>${text}${isDownloading && ` ${percent}%`}</strong></p>`
  }
  if (status === 'starting') return html`<p role="status"><strong>${T('Opening the verified installer…')}</strong></p>`
  if (status === 'cancelled') return notice(T('Installation was cancelled. No update was installed.'), { role: 'status' })
  if (status === 'failed') {
    return notice(reason || T('The update could not be installed. Try again or contact support.'), { warm: true, role: 'alert' })
  }
  return nothing
}

/** What somebody who looks needs to know, in a sentence. */
function outcome(ux: UxContext, { found, status }: View): Markup | string {
  const { T } = ux
  if (isHeldBack(ux, found)) {
    return notice(T('Offline mode: no online update check was performed. You can install a verified signed update file.'), {
      warm: true,
      buttons: allowInternet(ux),
    })
  }
  if (found.publisherFeedPending) return T('Updates are not available for this installation. Contact support for help.')
  if (found.signatureTimedOut) {
    return T(`Checking the installer signature took too long. Retry the update or download the signed installer from ${downloadPage}.`)
  }
  if (found.checkFailed) return T('Updates could not be checked. Try again later or contact support.')
  if (found.skipped) return T('This version was previously skipped. Contact support to review update options.')
  if (found.latest && !found.newer && !status) return T('ZRN Pane is up to date.')
  return found.notes ?? ''
}

const fromFile = ({ T }: UxContext) => B('x-update-local', T('Install signed update file'), { class: 'small' })
const goBack = ({ T }: UxContext) => B('x-update-rollback', T('Roll back last update'), { class: 'small' })

function live(ux: UxContext, own: View): Markup {
  const { T } = ux
  const { found, status, reason } = own
  const isUnderWay = status === 'preparing' || status === 'starting'
  const latest = found.checkFailed || found.publisherFeedPending ? T('Check unavailable') : (found.latest ?? T('Not checked'))
  const historical = found.rollbackReasonCode === 'HISTORICAL_UPDATE_STORAGE_READER' && found.rollbackReason
  const text = outcome(ux, own)
  return html`${statCards([
    [T('Current version'), found.current],
    [T('Latest available version'), latest],
  ])}
    ${typeof text === 'string' ? text && html`<p class="plain-text">${text}</p>` : text}
    <p class="muted"><small>${T('An encrypted backup is saved before installation. ZRN Pane closes to run the verified installer.')}</small></p>
    <div aria-live="polite">${progressArea(ux, own)}</div>
    ${
      !isUnderWay &&
      fold(
        T('Recovery and support'),
        html`<div class="row">${fromFile(ux)}${found.rollbackAvailable && goBack(ux)}${B('x-support', T('Report an issue'), { class: 'small' })}</div>
        ${!found.rollbackAvailable && historical && html`<small>${T(historical as Text)}</small>`}`,
        { open: status === 'failed' && !reason },
      )
    }
    ${buttons(B('x5-update', T('Update ZRN Pane'), { class: 'primary', disabled: isUnderWay }), !isUnderWay && B('close', T('Close')))}`
}

/** With the test service every step has a button of its own, and the address can be chosen. */
function test(ux: UxContext, { found }: View): Markup {
  const { T, D } = ux
  const { updateUrl, updateChannel, skippedUpdateVersion } = D().preferences
  const { latest, checkFailed, size, rollbackAvailable, rollbackReason } = found
  const known =
    !checkFailed && latest ? latest : T(!found.configured ? 'Not configured' : checkFailed ? 'Check unavailable' : 'Not checked')
  const message =
    found.publisherFeedPending && found.source
      ? T('The publisher update feed is pending. You can use a verified signed update file.')
      : checkFailed
        ? T(
            'The update check could not be completed. No online update was accepted. Try again or review the address below. You can still install a verified signed update file.',
          )
        : isHeldBack(ux, found)
          ? T('Offline mode: no online update check was performed. You can install a verified signed update file.')
          : !found.configured && !latest
            ? T('No update address is configured. Add one below or install a verified signed update file.')
            : (found.notes ?? '')
  const channels = [
    ['stable', T('Stable')],
    ['preview', T('Preview / Beta')],
  ] as const
  return html`<p>${T('Current version')}: ${found.current} · ${T('Latest available version')}: ${known}</p>
    ${message && html`<p class="plain-text">${message}</p>`}
    ${size !== undefined && html`<p class="muted">${(size / 1_048_576).toFixed(1)} MiB</p>`}
    <p>${T('Install only a verified signed update. Make a backup first and keep the previous installer for recovery.')}</p>
    <div class="row">
      ${found.newer && !checkFailed && B('x5-download', T('Download and update'), { class: 'primary' })}
      ${fromFile(ux)}${rollbackAvailable && goBack(ux)}${B('x5-update', T('Check for updates'), { class: 'small' })}
    </div>
    ${!rollbackAvailable && html`<small>${T((rollbackReason || 'Rollback becomes available after a verified signed update.') as Text)}</small>`}
    ${fold(
      T('Update settings'),
      html`<form data-form="x-update-url">
        ${
          found.publisherFeedUrl &&
          html`<p>${B('x5-publisher-feed', T('Use publisher feed'), { class: 'small' })}</p>
          <small>${T('This selects the stable publisher address. Save settings, then allow Internet and check for updates. Leave the address blank to disable online update checks.')}</small>`
        }
        ${field(T('Owner HTTPS update manifest URL · optional'), 'updateUrl', { type: 'url', maxlength: 1000, value: updateUrl, long: true })}
        ${select(T('Update channel'), 'updateChannel', channels, updateChannel)}
        ${field(T('Skip version — optional'), 'skippedUpdateVersion', { value: skippedUpdateVersion })}
        ${buttons(submit(T('Save update settings')))}
      </form>`,
    )}`
}

export const dialogs = {
  'x5-update': { title: 'Updates', width: 'update', draw: ux => (isLive(ux) ? live : test)(ux, (view ??= { found: unknown(ux) })) },
} satisfies Dialogs

export const actions = {
  'x5-update': update,
  async 'x5-download'({ call }) {
    const { latest, digest } = view?.found ?? {}
    if (latest && digest) await call('update-online', { version: latest, digest })
  },
  async 'x-update-local'(ux) {
    if (!(await ux.call('update-from-file')) || !view) return
    // Setup may be starting, and then nobody answers any more. Otherwise there is something to go back to now.
    const found = await look(ux).catch(() => undefined)
    if (!found) return
    view = { found }
    ux.refreshModal({}, 'x5-update')
    ux.notify(ux.T('The installer of this version is saved. You can go back to it after an update.'))
  },
  'x-update-rollback': ({ call }) => call('update-rollback'),
  'x5-publisher-feed': {
    atOnce: true,
    do(ux, _, trigger) {
      requireManager(ux)
      const form = trigger.closest('form')
      const url = view?.found.publisherFeedUrl
      if (!form || !url) throw refusal('Ask the business Owner or Admin to manage updates.')
      const fieldOf = (name: string) => form.elements.namedItem(name) as HTMLInputElement
      fieldOf('updateUrl').value = url
      fieldOf('updateChannel').value = 'stable'
      fieldOf('updateUrl').dispatchEvent(new Event('input', { bubbles: true }))
    },
  },
} satisfies Actions

export const forms = {
  async 'x-update-url'(ux, { updateUrl = '', updateChannel = '', skippedUpdateVersion = '' }) {
    await ux.mutate('appearance', { updateUrl, updateChannel, skippedUpdateVersion })
    const { found } = view ?? { found: unknown(ux) }
    const { publisherFeedUrl = '', rollbackAvailable, rollbackReason = '' } = found
    const { offline } = ux.D().preferences
    view = { found: unknown(ux, { offline, publisherFeedUrl, rollbackAvailable, rollbackReason }) }
    ux.refreshModal({}, 'x5-update')
    ux.notify(ux.T('Update settings saved. Use Check for updates to contact the configured server.'))
  },
} satisfies Forms

export const menu = (ux: UxContext) =>
  updatesOffered(ux) && html`<button type="button" class="nav" data-action="x5-update">${icon('update')}${ux.T('Update ZRN Pane')}</button>`
