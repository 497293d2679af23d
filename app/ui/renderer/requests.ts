import { classify, message } from '../../shared/error-messages.ts'
import { html } from '../../shared/markup.ts'
import type { OperationName } from '../../shared/operations/index.ts'
import { functionName } from '../../shared/operations/function-name.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Call } from '../context.ts'
import type { Reply } from '../desktop.ts'
import { element } from '../paint.ts'
import type { Requests, Shell } from './shell.ts'

/** A failure of the main side, in the user's language. */
export interface Failed extends Error {
  code: string
  /** What an invoice still lacks that was to be issued. */
  invoiceReadiness?: { documentId: string }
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
  'setup-apply': { ...CHANGE, always: true },
  'client-import-undo': CHANGE,
  'client-bulk-commit': CHANGE,
  'clients-export': EXPORT,
  'setup-export': EXPORT,
  'accountant-pack-export': EXPORT,
  'sole-accountant-export': EXPORT,
  'invoice-csv-export': EXPORT,
}

export function requests(shell: Shell): Requests {
  const { page } = shell

  async function withPassword(name: OperationName, args: readonly unknown[]): Promise<readonly unknown[]> {
    const retyped = RETYPED[name]
    const [first, ...rest] = args as [Record<string, unknown>?, ...unknown[]]
    if (!retyped || (!retyped.always && typeof first?.['password'] === 'string')) return args
    if (name === 'client-bulk-commit' && first?.['action'] === 'archive') return args
    return [{ ...first, [retyped.key]: await shell.exportPassword(retyped.sensitive, name) }, ...rest]
  }

  const call = async (name: OperationName, ...args: readonly unknown[]) => {
    const ask = desktop[functionName(name) as keyof typeof desktop] as (...args: readonly unknown[]) => Promise<Reply<unknown>>
    const reply = await ask(...(await withPassword(name, args)))
    if (reply.ok) return reply.value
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
      const next: PublicState = await shell.call('record-change', action, input)
      page.state = next
      page.workerMonthKey = ''
      shell.formDrafts.accept(page.activeSubmitForm)
      if (action === 'preferences' && 'language' in input && page.boot) {
        page.boot = { ...page.boot, locale: await shell.call('locale-set', input.language as never) }
      }
      page.lang = page.boot?.locale ?? 'en'
      shell.render()
      return next
    },

    async run(work) {
      if (page.busy) return
      page.busy = true
      const sign = element(html`<div class="busy" role="status"><span>${shell.T('Working…')}</span></div>`)
      document.body.append(sign)
      try {
        await work()
        shell.formDrafts.accept(page.activeSubmitForm)
      } catch (error) {
        fail(error as Failed)
      } finally {
        page.busy = false
        page.activeSubmitForm = null
        sign.remove()
      }
    },
  }

  /** Where the user has to do something about a failure, it is shown there. */
  function fail(error: Failed) {
    const form = page.activeSubmitForm
    if (error.invoiceReadiness) {
      shell.open({ type: 'issue', id: error.invoiceReadiness.documentId, readiness: error.invoiceReadiness })
    } else if (form && error.code === 'LEGAL_REVIEW_REQUIRED') {
      alertIn(form, 'data-legal-required', error.message)
    } else if (form && ['USER_RENAME_PASSWORD_REQUIRED', 'LAST_OWNER_REQUIRED'].includes(error.code)) {
      alertIn(form, 'data-action-required', error.message)
    } else {
      shell.showFailure(error)
    }
  }
}

/** Says at the top of a form what stands in its way; a newer text takes the place of the last one. */
function alertIn(form: HTMLFormElement, mark: 'data-legal-required' | 'data-action-required', text: string) {
  let alert = form.querySelector(`[${mark}]`)
  if (!alert) {
    alert = element(html`<p class="notice warm" role="alert"></p>`)
    alert.setAttribute(mark, '')
    form.prepend(alert)
  }
  alert.textContent = text
  alert.scrollIntoView({ block: 'nearest' })
}
