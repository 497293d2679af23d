// What can be cleared out of a company's cloud storage. Each change is of an item as it was just looked at, and then the page is read anew.
import { B, card, dot, notice, pager, pill, table, twoLines } from '../../shared/builders.ts'
import { today } from '../../shared/business-date.ts'
import type { CleanupInput, CleanupItem, CleanupPage } from '../../shared/cloud.ts'
import { validateCleanup, validateCleanupResult, validateRetry } from '../../shared/cloud-storage.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { Text } from '../../shared/texts/index.ts'
import { accountId, cloudOffered } from '../common/cloud-offered.ts'
import { sizeText } from '../common/size-text.ts'
import type { Actions, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'
import { refresh } from './storage.ts'

interface View {
  scope: string
  kind: CleanupItem['kind']
  /** After which item the page begins. */
  cursor: string
  page?: CleanupPage | undefined
  busy?: boolean
  failed?: boolean
  /** What came of the last change. */
  outcome?: string | undefined
}
let view: View | undefined

export const reset = () => void (view = undefined)

/** Another account, business or user begins anew. */
function current(ux: UxContext): View {
  const scope = JSON.stringify([accountId(ux.state), ux.currentAccessScope()])
  if (view?.scope !== scope) view = { scope, kind: 'original', cursor: '' }
  return view
}

const mayClean = ({ state }: UxContext) =>
  cloudOffered(state) && state.releaseEnvironment === 'test' && state.currentUser.role === 'Owner' && state.workspace.storage.cloudLinked

/** One thing at a time, of what is still shown. */
async function work(ux: UxContext, does: (own: View, isCurrent: () => boolean) => Promise<unknown>) {
  const own = current(ux)
  if (own.busy || !mayClean(ux)) return
  const isCurrent = () => view === own
  Object.assign(own, { busy: true, failed: false, outcome: undefined })
  ux.paint()
  try {
    await does(own, isCurrent)
  } catch {
    // What was reviewed may not be true any more.
    Object.assign(own, { page: undefined, failed: true })
  }
  own.busy = false
  if (isCurrent()) ux.paint()
}

const load = async (ux: UxContext, own: View) => {
  const { kind, cursor } = own
  own.page = validateCleanup(await ux.call('cloud-cleanup-review', { kind, after: cursor }))
}

const show = (change: Partial<View>) => (ux: UxContext) =>
  work(ux, async own => {
    Object.assign(own, change)
    await load(ux, own)
  })

const ALLOWED = { trash: 'canTrash', restore: 'canRestore', purge: 'canPurge' } as const

const QUESTION = {
  purge:
    'Permanently remove {size} from this company’s cloud? Recovery in the app ends. A verified local backup and a server recovery copy must succeed first. Current invoices and referenced files remain protected.',
  trash:
    'Move {size} to recovery trash? It still uses cloud storage for at least 30 days and can be restored. A verified local backup is saved first.',
} as const

const change = (action: CleanupInput['action']) => async (ux: UxContext, place: string) => {
  let isSent = false
  await work(ux, async (own, isCurrent) => {
    const { T, locale } = ux
    const item = own.page?.items[Number(place)]
    if (!item?.[ALLOWED[action]]) return
    const { kind, id, review, bytes } = item
    const size = sizeText(bytes, locale())
    const question = action === 'restore' ? T('Restore this item from cloud recovery trash?') : T(QUESTION[action], { size })
    const answers = action === 'purge' ? { yes: T('Delete permanently'), danger: true } : {}
    if (!(await confirm(question, answers)) || !isCurrent()) return
    isSent = true
    const reply = await ux.call('cloud-cleanup-run', { kind, id, review, action, confirm: true })
    const { releasedBytes, cloudDeletionPending } = validateCleanupResult(reply, { action, kind, id })
    if (action === 'purge' && !cloudDeletionPending && releasedBytes !== bytes) throw new Error('Not all of it is gone.')
    own.outcome = outcome(ux, action, releasedBytes, cloudDeletionPending)
    await load(ux, own)
  })
  if (isSent) await refresh(ux)
}

function outcome({ T, locale }: UxContext, action: CleanupInput['action'], released: number, isPending = false): string {
  if (isPending) return T('Cloud deletion is pending. No space is freed yet; a verified server recovery copy is retained.')
  if (released > 0) {
    return T('{size} removed from the cloud allowance. Recovery backup copies are retained separately.', {
      size: sizeText(released, locale()),
    })
  }
  return T(action === 'restore' ? 'Restored. Storage usage is unchanged.' : 'Moved to recovery trash. No cloud space has been freed yet.')
}

export const actions = {
  'storage-cleanup-originals': { atOnce: true, do: show({ kind: 'original', cursor: '' }) },
  'storage-cleanup-versions': { atOnce: true, do: show({ kind: 'version', cursor: '' }) },
  'storage-cleanup-refresh': { atOnce: true, do: show({}) },
  'storage-cleanup-first': { atOnce: true, do: show({ cursor: '' }) },
  'storage-cleanup-next': {
    atOnce: true,
    do: ux => {
      const { next } = current(ux).page ?? {}
      return next && show({ cursor: next })(ux)
    },
  },
  'storage-cleanup-trash': { atOnce: true, do: change('trash') },
  'storage-cleanup-restore': { atOnce: true, do: change('restore') },
  'storage-cleanup-purge': { atOnce: true, do: change('purge') },
  'storage-cleanup-retry-deletes': {
    atOnce: true,
    async do(ux) {
      let isSent = false
      await work(ux, async own => {
        if (!own.page?.pendingDeletionBytes) return
        isSent = true
        const { cloudDeletionPending } = validateRetry(await ux.call('cloud-cleanup-retry'))
        own.outcome = ux.T(
          cloudDeletionPending
            ? 'Some cloud deletion is still pending. Its bytes continue to count against your allowance.'
            : 'Pending cloud deletion is confirmed. Refresh storage to see the available space.',
        )
        await load(ux, own)
      })
      if (isSent) await refresh(ux)
    },
  },
} satisfies Actions

// ---- The panel

export function panel(ux: UxContext): Markup | false {
  if (!mayClean(ux)) return false
  const { T } = ux
  const { page, kind, busy, failed, outcome } = current(ux)
  const tab = (own: View['kind'], action: string, label: Text) =>
    html`<button type="button"${attributes({ 'data-action': action, 'aria-pressed': String(page !== undefined && kind === own), disabled: busy })}>${T(label)}</button>`
  return card(
    html`<p>${T('Your current records and the latest three recovery versions are protected. Originals referenced by any retained version cannot be removed. Nothing is deleted automatically.')}</p>
      <div class="tabs">${tab('original', 'storage-cleanup-originals', 'Review original files')}${tab('version', 'storage-cleanup-versions', 'Review old versions')}</div>
      <div class="stack">
        ${failed && notice(T('Cloud cleanup could not complete or the review changed. Refresh and review again. No freed space is assumed.'), { warm: true, role: 'alert' })}
        ${busy ? html`<p role="status">${T('Checking…')}</p>` : outcome && html`<p role="status">${dot(outcome, 'green')}</p>`}
        ${page && reviewed(ux, page, busy)}
      </div>`,
    { title: T('Clean up this company’s cloud storage'), 'aria-busy': busy && 'true' },
  )
}

function reviewed(ux: UxContext, page: CleanupPage, busy = false): Markup {
  const { T, locale } = ux
  const { items, inventoryPending, backupAvailable, pendingDeletionBytes, next } = page
  const { cursor } = current(ux)
  const button = (action: string, label: Text, options = {}) =>
    B(`storage-cleanup-${action}`, T(label), { class: 'small', disabled: busy, ...options })
  return html`${
    inventoryPending > 0 &&
    notice(
      T('Older versions still to check: {count}. Continue checking. You cannot delete anything until this is done.', {
        count: inventoryPending,
      }),
      { buttons: button('refresh', 'Continue checking') },
    )
  }
    ${!backupAvailable && notice(T('Permanent deletion is unavailable until the operator configures recovery backups.'), { warm: true })}
    ${
      Boolean(pendingDeletionBytes) &&
      notice(
        `${sizeText(pendingDeletionBytes ?? 0, locale())} ${T('is still counted while cloud deletion is pending. Recovery backups remain available to the operator.')}`,
        { buttons: button('retry-deletes', 'Retry pending cloud deletion') },
      )
    }
    ${items.length > 0 ? rows(ux, items, button) : html`<p>${T('No items on this page.')}</p>`}
    <p class="hint">${T('Recovery trash counts against your allowance for at least 30 days. Permanent deletion requires a fresh review and a verified server recovery copy. The app also saves a verified local backup before a cleanup change.')}</p>
    ${pager('', [cursor !== '' && button('first', 'First page'), button('refresh', 'Refresh this review')], next !== null && button('next', 'Next page'))}`
}

const REASON = {
  '': undefined,
  'latest-recovery-version': 'current or recent recovery version',
  'referenced-by-retained-records': 'used by retained records',
  'inventory-incomplete': 'reference check is incomplete',
} as const satisfies Record<CleanupItem['reason'], Text | undefined>

function rows(ux: UxContext, items: readonly CleanupItem[], button: (action: string, label: Text, options?: object) => Markup): Markup {
  const { T, day, locale } = ux
  const name = ({ kind, id }: CleanupItem) =>
    kind === 'version' ? `${T('Recovery version ')}${id}` : `${T('Original file ')}${id.slice(0, 12)}`
  function stands({ trashed, purgeAfter, protected: isKept, reason }: CleanupItem) {
    const because = REASON[reason]
    return [
      trashed && pill(T('recovery trash'), 'amber'),
      purgeAfter !== null && html`<small>${T('Earliest permanent deletion: ')}${day(today(purgeAfter))}</small>`,
      isKept && html`<small>${T('Protected: ')}${because && T(because)}</small>`,
    ]
  }
  return table(
    T('Clean up this company’s cloud storage'),
    [
      { label: T('Original documents') },
      { label: T('Date'), kind: 'date' },
      { label: T('Size'), kind: 'number' },
      { label: T('Status') },
      { label: '', kind: 'buttons' },
    ],
    items.map((item, place) => [
      twoLines(name(item), T(item.category)),
      item.created !== null && day(today(item.created)),
      sizeText(item.bytes, locale()),
      stands(item),
      [
        item.canTrash && button('trash', 'Move to recovery trash', { id: String(place) }),
        item.canRestore && button('restore', 'Restore from trash', { id: String(place) }),
        item.canPurge && button('purge', 'Delete permanently', { id: String(place), class: 'small danger' }),
      ],
    ]),
  )
}
