import { languages } from '../../../shared/languages.ts'
import { nothing } from '../../../shared/markup.ts'
import type { BusinessType } from '../../../shared/records.ts'
import { refusal } from '../../../shared/refusal.ts'
import type { PublicState } from '../../../shared/state.ts'
import { paint } from '../../common/paint.ts'
import * as google from '../../google/start.ts'
import * as exitChoice from '../exit-choice.ts'
import * as prompt from '../text-prompt.ts'
import { confirm } from '../system-messages.ts'
import type { Actions, Dialogs, Fields, Forms } from '../../context.ts'
import { businessCreate, businessSelect, chooseBusiness } from './business-select.ts'
import { googleScreen, lockedScreen, migration, needsCopy } from './locked-screen.ts'
import { allowedView } from '../navigation.ts'
import { isMini, type LockedScreen, type Shell, takeBoot, takeState } from '../shell.ts'
import { showScreen } from '../start-up.ts'
import { forgetBusiness } from '../state.ts'

const passwordField = () => document.querySelector<HTMLInputElement>('[data-form="unlock"] #password')

export function login(shell: Shell): LockedScreen {
  const { page } = shell

  function clearLockedWorkspace() {
    shell.closeContextPopover({ restore: false })
    for (const question of [prompt, exitChoice, confirm]) question.cancel()
    for (const { module } of shell.registry.screens) module.reset?.()
    forgetBusiness(page)
    for (const root of ['#modalroot', '#app', '#toastroot']) paint(document.querySelector(root), nothing)
  }

  return {
    clearLockedWorkspace,
    businessSelect: businessSelect(shell),

    login() {
      const { boot } = page
      if (!boot) return
      for (const { module } of shell.registry.screens) module.reset?.()
      Object.assign(page, { modal: null, below: [], migrationPending: null })
      document.title = boot.edition === 'mini' ? 'ZRN Pane MINI' : 'ZRN Pane'
      document.documentElement.lang = page.lang
      paint(document.querySelector('#modalroot'), nothing)
      if (boot.googleWelcome && !page.localLogin) {
        paint(document.querySelector('#app'), googleScreen(shell, boot))
        void google.welcome(shell.ux())
        return
      }
      // A recovery key is long, and somebody may choose another language in the middle of it.
      const app = document.querySelector('#app')
      const typed = shell.formDrafts.capture(app)
      paint(app, lockedScreen(shell, boot))
      shell.formDrafts.restore(app, typed)
      const first = page.recoveryLogin ? '#token' : '.login-way > [data-action="x-business-create"], #password, #backupPassword'
      document.querySelector<HTMLElement>(first)?.focus()
    },

    async changeBusiness(operation, input) {
      const wasOffline = !page.state && page.localLogin
      const change = { locked: false, rendered: false }
      page.businessLoginIntent = change
      try {
        const boot = await shell.call(operation as 'business-switch', input as string)
        if (page.businessLoginIntent !== change) return
        if (change.locked) page.businessLoginIntent = null
        else clearLockedWorkspace()
        change.rendered = true
        takeBoot(page, boot)
        const isChosen = operation === 'business-create' ? !boot.exists : boot.activeBusinessId === input
        page.localLogin = isChosen && (boot.authMode === 'local' || (wasOffline && boot.offlineConfigured))
        shell.login()
      } catch (error) {
        if (page.businessLoginIntent === change) {
          page.businessLoginIntent = null
          // The lock has emptied the page already.
          if (change.locked) await showScreen(shell)
        }
        throw error
      }
    },
  }
}

/** A business is open. Whoever has just begun is taken to its details, since every invoice needs them. */
async function enter(shell: Shell, opened: PublicState, { begins = false } = {}) {
  const { page } = shell
  takeState(shell, opened)
  if (page.boot) page.boot = { ...page.boot, exists: true }
  page.view = 'dashboard'
  if (begins && !opened.data.company.name && shell.allowed('settings.manage')) {
    Object.assign(page, { view: 'settings', settingTab: 'company' })
  }
  // Somebody may begin with another page than the one that came first. Where the rest can't be read, it is tried once more below: the
  // business is open, and the locked screen would lead nowhere.
  if (allowedView(shell) !== 'dashboard' || isMini(shell)) await shell.complete().catch(() => {})
  shell.render()
  document.querySelector<HTMLElement>('#workspaceMain')?.focus({ preventScroll: true })
  if (page.draftKeptFor === opened.currentUser.id) shell.toast(shell.T('What you were writing was saved as a draft.'))
  page.draftKeptFor = ''
  // Nobody waits for the rest of the records, but for whoever goes on writing.
  const completed = shell.complete().catch(shell.showFailure)
  if (!page.unfinishedFor.includes(opened.currentUser.id)) return
  page.unfinishedFor = page.unfinishedFor.filter(id => id !== opened.currentUser.id)
  await completed
  shell.resumeEditor(await shell.call('unfinished-document'))
}

function refuseLogin(shell: Shell, error: unknown) {
  const line = document.querySelector('#loginError')
  const password = passwordField()
  if (!line || !password) throw error
  line.textContent = shell.inWords(error)
  // What was typed to compare it with goes too.
  for (const field of password.form?.querySelectorAll<HTMLInputElement>('[type="password"]') ?? []) field.value = ''
  password.focus()
}

async function unlock(shell: Shell, input: { password: string; userId?: string; confirmMigration?: true }) {
  const { page } = shell
  const reply = await shell.call('vault-unlock', input)
  if ('migrationRequired' in reply) {
    const { password, userId } = input
    const { fromSchema, toSchema } = reply
    page.migrationPending = { password, ...(userId && { userId }), fromSchema, toSchema }
    shell.open({ type: 'x-migration' })
  } else if ('data' in reply) {
    shell.close()
    await enter(shell, reply, { begins: true })
  }
}

/** Opens a copy that the user chooses now. Answers whether there was one. */
async function recoverStorage(shell: Shell, opener: { password: string } | { token: string; newPassword: string }): Promise<boolean> {
  const recovered = await shell.call('storage-recover', { ...opener, confirm: true })
  if (recovered) await enter(shell, recovered)
  return recovered !== undefined
}

async function recoverWithPassword(shell: Shell, password = '') {
  if (!password) throw refusal('Enter the backup password first')
  const question = 'Recover your business from a verified encrypted backup? Current damaged files will be preserved.'
  // On a new computer there is nothing that it could replace.
  if (shell.page.boot?.exists && !(await shell.confirm(shell.T(question)))) return
  await recoverStorage(shell, { password })
}

export const actions = {
  'login-language': {
    async do(shell, _id, button) {
      const { page } = shell
      const byKeyboard = button.matches(':focus-visible')
      const next = languages[(languages.indexOf(page.lang) + 1) % languages.length] ?? 'en'
      const locale = await shell.call('locale-set', next)
      if (page.boot) takeBoot(page, { ...page.boot, locale })
      shell.login()
      // The wanted language may be some steps on.
      if (byKeyboard) document.querySelector<HTMLElement>('[data-action="login-language"]')?.focus()
    },
  },
  'login-recovery': {
    atOnce: true,
    do({ page, login }) {
      page.recoveryLogin = !page.recoveryLogin
      login()
    },
  },
  'gs-welcome': {
    atOnce: true,
    do({ page, login }) {
      Object.assign(page, { localLogin: false, recoveryLogin: false })
      login()
    },
  },
  /** Whoever came for the welcome of Google logs in without it. */
  'gs-offline': {
    atOnce: true,
    do({ page, login }) {
      page.localLogin = true
      login()
    },
  },
  /** Somebody has connected the drive on which the business is. */
  'storage-retry': shell => showScreen(shell),
  'storage-recover'(shell) {
    // The backup's password is typed where one logs in.
    if (!passwordField()) {
      shell.page.recoveryLogin = false
      shell.login()
    }
    if (!passwordField()?.value) passwordField()?.focus()
    return recoverWithPassword(shell, passwordField()?.value)
  },
  'x-business-create': { leaves: 'business', atOnce: true, do: ({ open }) => open({ type: 'x-business-create' }) },
  async 'x-migration-confirm'(shell) {
    const { password, userId } = shell.page.migrationPending ?? {}
    if (password === undefined) throw refusal('Enter your password again.')
    try {
      await unlock(shell, { password, ...(userId && { userId }), confirmMigration: true })
    } catch (error) {
      shell.close()
      refuseLogin(shell, error)
    }
  },
} satisfies Actions<Shell>

export const dialogs = {
  'x-business-create': { title: 'Create business', draw: businessCreate },
  'x-migration': { title: 'Update saved records', width: 'compact', draw: migration },
} satisfies Dialogs<Shell>

export const forms = {
  unlock: {
    async send(shell, { password = '', userId, confirm }) {
      try {
        document.querySelector('#loginError')?.replaceChildren()
        if (!shell.page.boot?.exists && password !== confirm) throw refusal('Passwords do not match.')
        await unlock(shell, { password, ...(userId && { userId }) })
      } catch (error) {
        refuseLogin(shell, error)
      }
    },
    draft: false,
    change: {
      userId({ page }, { value }) {
        page.loginUser = value
        const password = passwordField()
        if (password) password.value = ''
        document.querySelector('#loginError')?.replaceChildren()
        password?.focus()
      },
    },
  },

  'bring-back': { send: (shell, { backupPassword }) => recoverWithPassword(shell, backupPassword), draft: false },

  recover: {
    async send(shell, { token = '', newPassword = '', confirm }) {
      if (newPassword !== confirm) throw refusal('Passwords do not match.')
      const question = 'Recovery resets local logins. Business records remain. Re-create other users afterwards.'
      if (!(await shell.confirm(shell.T(question)))) return
      // Whoever copies the whole line of the file, or all of it, has copied the key too.
      const [key] = /FLR2(-[\dA-F]{8}){8}/i.exec(token) ?? [token]
      const { boot } = shell.page
      if (boot && needsCopy(boot)) {
        if (!(await recoverStorage(shell, { token: key, newPassword }))) return
      } else {
        try {
          await enter(shell, await shell.call('recovery-login-reset', { token: key, newPassword, confirmResetUsers: true }))
        } catch (error) {
          if ((error as { code?: string }).code !== 'LOCAL_OBJECT_RECORDS' || !boot || isMini(shell) || boot.workspace.travel) throw error
          // The key is right, and what it opens isn't: only who has a key can find that out. From here on it opens a copy.
          takeBoot(shell.page, { ...boot, recoveryRequired: true, error: 'Invalid business records.' })
          shell.login()
          return
        }
      }
      shell.toast(shell.T('Password reset. Save your NEW recovery key.'))
    },
    draft: false,
  },

  'x-business-create': {
    send: ({ changeBusiness }, { label = '', businessType }) =>
      changeBusiness('business-create', { label, businessType: businessType as BusinessType }),
    draft: false,
  },
} satisfies Forms<Shell>

export const change = { businessSelect: chooseBusiness } satisfies Fields<Shell>
