import { actions, B, choices, field, notice, select, submit } from '../../../shared/builders.ts'
import { html } from '../../../shared/markup.ts'
import type { BootState } from '../../../shared/state.ts'
import { mayGoOnline } from '../../cloud/sync.ts'
import type { Field } from '../../context.ts'
import type { LockedScreen, Shell } from '../shell.ts'

/** Nothing was ever made on this computer: there is only the nameless first business, without a vault. */
export const isFresh = ({ businesses: [first, ...others] }: BootState) =>
  first?.id === 'legacy' && !first.vaultCreated && others.length === 0

export function businessSelect(shell: Shell): LockedScreen['businessSelect'] {
  const { page } = shell

  const mayCreate = () =>
    page.state?.currentUser.role === 'Owner' && !page.state.businessLifecycle.archived && page.state.workspace.mode !== 'usb'

  return ({ locked = false } = {}) => {
    const { T } = shell
    const all = (locked ? page.boot?.businesses : page.state?.businesses) ?? []
    const current = locked ? page.boot?.activeBusinessId : page.state?.business.id
    const named = all.map(({ id, label, status }) => {
      const archived = status === 'archived' && ` · ${T('Archived business · history kept')}`
      return [id, [label, archived]] as const
    })
    return html`<div class="row business"><label class="label" for="businessSelect">${T('Business')}</label>
      <select id="businessSelect" name="businessSelect" aria-label="${T('Business')}">${choices(named, current)}</select>
      ${!locked && page.view !== 'google-account' && mayGoOnline(shell.ux()) && B('cloud-company-connect', T('Make available online'), { class: 'small plain' })}
      ${!locked && mayCreate() && B('x-business-create', T('Create business'), { class: 'small plain' })}
    </div>`
  }
}

/** Their choice counts at once: it locks the open business, or leads on to the password. */
const AT_ONCE = '[name="businessSelect"], [name="userId"]'

/** A closed list changes with each key, and nobody would get further than to the next entry. So keys open the list. */
export function openByKey({ target, key, altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLSelectElement) || !target.matches(AT_ONCE) || target.matches(':open')) return false
  if (altKey || ctrlKey || metaKey || !/^(Arrow.*|Page.*|Home|End|.)$/.test(key)) return false
  target.showPicker()
  return true
}

/** Another business was chosen. The list keeps showing the open one until the change has succeeded. */
export async function chooseBusiness(shell: Shell, list: Field) {
  const { page } = shell
  const current = () => page.state?.business.id ?? page.boot?.activeBusinessId ?? ''
  const [before, wasOpen, chosen] = [current(), page.state !== null, list.value]
  list.value = before
  if (page.busy || chosen === before) return
  if (wasOpen && !(await shell.canLeaveEditor({ closesBusiness: true }))) return
  if ((page.state !== null) !== wasOpen || current() !== before) return
  await shell.run(() => shell.changeBusiness('business-switch', chosen))
}

export const businessCreate = ({ T, page }: Shell) => html`
  ${page.state && notice(T('A separate local business has its own password, records and recovery key. No data is copied from the current business.'))}
  <form data-form="x-business-create">
    ${select(T('Business type'), 'businessType', [
      ['limited', T('Limited company')],
      ['sole', T('Sole trader / self-employed')],
    ])}
    ${field(T('Business name'), 'label', { required: true, maxlength: 80, autocomplete: 'organization' })}
    ${actions(submit(T('Continue · choose password')))}
  </form>`
