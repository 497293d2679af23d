import { B, notice } from '../../shared/builders.ts'
import { classify, message } from '../../shared/error-messages.ts'
import { type Content, html, nothing } from '../../shared/markup.ts'
import type { OperationName } from '../../shared/operations/index.ts'
import { functionName } from '../../shared/operations/function-name.ts'
import { isLanguage, type Language } from '../../shared/languages.ts'
import type { Worker } from '../../shared/records.ts'
import { finder } from '../../shared/search-text.ts'
import { isSent, type ListsSent, replaceState, unpack, withState } from '../../shared/state-changes.ts'
import type { Call } from '../context.ts'
import type { Reply } from '../desktop.ts'
import { element, paint } from '../common/paint.ts'
import { offlineButton } from './connection.ts'
import { isMini, type Requests, type Shell, takeState } from './shell.ts'
import type { PageState } from './state.ts'

/** A failure of the main side, in the user's language. */
interface Failed extends Error {
  code: string
  /** What an invoice still lacks that was to be issued. */
  invoiceReadiness?: { documentId: string; issued: boolean }
  folderItemId?: string
}

interface Retyped {
  key: 'actorPassword' | 'password'
  /** Asked as for a change of the accounts, not as for a readable export. */
  sensitive: boolean
  /** Asked even if the caller has put a password there. */
  always?: true
}

const ACCOUNT: Retyped = { key: 'actorPassword', sensitive: true, always: true }
const CHANGE: Retyped = { key: 'password', sensitive: true }
const EXPORT: Retyped = { key: 'password', sensitive: false }

/** What the user confirms with the login password, which then travels in the first argument. */
const RETYPED: { readonly [N in OperationName]?: Retyped } = {
  'local-user-save': ACCOUNT,
  'ownership-transfer': ACCOUNT,
  'backup-restore': ACCOUNT,
  'object-vault-migrate': ACCOUNT,
  'setup-apply': { ...CHANGE, always: true },
  'client-import-undo': CHANGE,
  'invoice-import-undo': CHANGE,
  'client-bulk-commit': CHANGE,
  'clients-export': EXPORT,
  'setup-export': EXPORT,
  'accountant-pack-export': EXPORT,
  'sole-accountant-export': EXPORT,
  'invoice-csv-export': EXPORT,
}

const sessionEnded = Object.assign(new Error('The session has ended.'), { code: 'LOCKED' })

/** A worker who was just added must be seen, whatever the list is narrowed to. */
function letThrough(page: PageState, { name, active }: Pick<Worker, 'name' | 'active'>) {
  page.workflowFilter = 'all'
  if (!finder(page.searches['worker'] ?? '')(name)) page.searches['worker'] = ''
  if (page.contactFilter !== (active ? 'active' : 'inactive')) page.contactFilter = 'all'
}

export function requests(shell: Shell): Requests {
  const { page } = shell
  /** The reading of all that the first screen after a login didn't need. Each login has its own. */
  const completing = new WeakMap<ListsSent, Promise<boolean>>()

  async function withPassword(name: OperationName, args: readonly unknown[]): Promise<readonly unknown[]> {
    const retyped = RETYPED[name]
    const [first, ...rest] = args as [Record<string, unknown>?, ...unknown[]]
    if (!retyped || (!retyped.always && typeof first?.['password'] === 'string')) return args
    if (name === 'client-bulk-commit' && first?.['action'] === 'archive') return args
    return [{ ...first, [retyped.key]: await shell.exportPassword(retyped.sensitive, name) }, ...rest]
  }

  const call = async (name: OperationName, ...args: readonly unknown[]) => {
    const ask = desktop[functionName(name) as keyof typeof desktop] as (...args: readonly unknown[]) => Promise<Reply<unknown>>
    const input = await withPassword(name, args)
    const before = page.lists
    const reply = await ask(...withState(before, input))
    if (reply.ok) {
      return replaceState(reply.value, sent => {
        if (!isSent(sent)) return sent
        const { state, lists } = unpack(sent, before)
        if (page.lists === before) page.lists = lists
        return state
      })
    }
    const { invoiceReadiness, folderItemId } = reply
    throw Object.assign(new Error(message(reply, page.lang)), {
      // Refusals from before an operation starts carry only a text.
      code: reply.code ?? classify(reply.error),
      ...(invoiceReadiness && { invoiceReadiness }),
      ...(folderItemId && { folderItemId }),
    })
  }

  return {
    call: call as Call,

    async mutate(action, input) {
      const scope = shell.currentAccessScope()
      const next = await shell.call('record-change', action, input)
      // It is saved. But whoever asked for it has gone, and the next user must not see it.
      if (shell.currentAccessScope() !== scope) throw sessionEnded
      page.state = next
      shell.formSaved()
      const added = action === 'worker' && !('id' in input && input.id) && page.view === 'workers' ? next.data.workers.at(-1) : undefined
      if (added) letThrough(page, added)
      if (action === 'preferences' && 'language' in input && isLanguage(input.language)) await changeLanguage(input.language)
      shell.render()
      if (added) page.returnFocus = document.querySelector(`[data-list="worker"] [data-id="${CSS.escape(added.id)}"]`)
      return next
    },

    receive(next) {
      if (!page.state) return
      takeState(shell, next)
      shell.render()
    },

    complete() {
      const { lists } = page
      if (!lists?.unfinished) return Promise.resolve(true)
      const running = completing.get(lists) ?? readRest(lists).finally(() => completing.delete(lists))
      completing.set(lists, running)
      return running
    },

    async run(work) {
      if (page.busy) return
      page.busy = true
      const sign = element(html`<div class="busy" role="status"><span>${shell.T('Working…')}</span>${offlineButton(shell)}</div>`)
      document.body.append(sign)
      // What failed before is tried again: its message would only deny that it went well.
      paint(document.querySelector('#toastroot'), nothing)
      try {
        if ((await work()) !== false) shell.formSaved()
      } catch (error) {
        // The lock would take away what failed before anybody has read it.
        page.locksNext = false
        fail(error as Failed)
      } finally {
        page.busy = false
        page.activeSubmitForm = null
        page.sent = null
        sign.remove()
        const { nextForm } = page
        page.nextForm = null
        if (nextForm?.isConnected) nextForm.requestSubmit()
        if (page.locksNext) {
          page.locksNext = false
          document.querySelector<HTMLElement>('[data-action="lock"]')?.click()
        }
      }
    },
  }

  async function readRest(first: ListsSent): Promise<boolean> {
    const { state } = page
    try {
      const whole = await shell.call('public-state')
      // Another answer may have brought a newer state, or somebody else may be at work here by now.
      if (page.state === state) shell.receive(whole)
    } catch (error) {
      if (page.lists === first) throw error
    }
    return page.lists !== null && !page.lists.unfinished
  }

  async function changeLanguage(language: Language) {
    try {
      const locale = await shell.call('locale-set', language)
      if (page.boot) page.boot = { ...page.boot, locale }
    } catch (error) {
      shell.showFailure(error)
    }
  }

  /** Where the user has to do something about a failure, it is shown there. */
  function fail(error: Failed) {
    if (error === sessionEnded) return
    const form = page.activeSubmitForm
    const found = form && shell.registry.form(form.dataset['form'] ?? '')
    if (found?.entry.refused?.(found.context(), error, form as HTMLFormElement)) return
    if (error.invoiceReadiness) {
      const { documentId: id, issued } = error.invoiceReadiness
      // A correction isn't saved anywhere yet: the way back leads to it.
      const over = issued && form !== null
      shell.open({ type: 'issue', id, readiness: error.invoiceReadiness, over }, { over })
    } else if (form && error.code === 'LEGAL_REVIEW_REQUIRED') {
      // The small edition has no Help to open.
      const text = isMini(shell) ? shell.T('Review the current terms before editing. Reading and exports remain available.') : error.message
      alertIn(form, 'data-legal-required', text, B('x5-legal', shell.T('Review terms'), { class: 'small' }))
    } else if (form && ['USER_RENAME_PASSWORD_REQUIRED', 'LAST_OWNER_REQUIRED'].includes(error.code)) {
      alertIn(form, 'data-action-required', error.message)
    } else {
      shell.showFailure(error)
    }
  }
}

/** Says at the top of a form what stands in its way; a newer text takes the place of the last one. */
function alertIn(form: HTMLFormElement, mark: 'data-legal-required' | 'data-action-required', text: string, buttons?: Content) {
  form.querySelector(`[${mark}]`)?.remove()
  const alert = element(notice(text, { warm: true, role: 'alert', buttons }))
  alert.setAttribute(mark, '')
  form.prepend(alert)
  alert.scrollIntoView({ block: 'nearest' })
}
