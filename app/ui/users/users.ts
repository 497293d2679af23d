// Who may open the business with a password of their own, and what they may do in it.
import { actions as buttons, B, card, check, field, fold, grid, items, notice, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { isRole, type Permission, PERMISSIONS, ROLES, type Role } from '../../shared/rights.ts'
import { ONLY_IN_OFFICE } from '../../shared/travel.ts'
import type { PublicState } from '../../shared/state.ts'
import type { Text } from '../../shared/texts/index.ts'
import { isAdmin } from '../common/is-admin.ts'
import type { Actions, Dialogs, Field, Forms, FormValues, Modal, Pages, UxContext } from '../context.ts'
import { confirm } from '../shell/system-messages.ts'

type LocalUser = PublicState['localUsers'][number]

const ROLE_LABELS: Readonly<Record<Role, Text>> = {
  Owner: 'Owner',
  Admin: 'Admin',
  Manager: 'Manager',
  Staff: 'Staff',
  Accountant: 'Accountant',
  Custom: 'Custom @role',
}

/** What each role may do, in a sentence. */
const ROLE_TEXTS: Readonly<Record<Role, Text>> = {
  Owner: 'Can do everything, also manage users. There is always one.',
  Admin: 'Can do everything an Owner can, but not change an Owner.',
  Manager: 'Writes invoices, records payments and expenses, and looks after clients and jobs. Sees no tax, wages or bank.',
  Staff: 'Sees clients and jobs, and keeps notes. Sees no money.',
  Accountant:
    'Sees all figures and tax, records payments and expenses and matches bank statements. Writes no invoices. The pack for the accountant is saved by an Owner or Admin.',
  Custom: 'May do only what you tick below.',
}

const RIGHTS: Readonly<Record<Permission, Text>> = {
  'invoices.view': 'See invoices and quotes',
  'invoices.create': 'Create invoices',
  'invoices.edit': 'Change and issue invoices',
  'invoices.void': 'Cancel and delete invoices',
  'payments.record': 'Record payments',
  'clients.view': 'See clients',
  'clients.manage': 'Change and import clients',
  'clients.edit': 'Change clients',
  'clients.import': 'Import clients @right',
  'clients.export': 'Export clients @right',
  'clients.delete': 'Delete clients',
  'expenses.view': 'See expenses',
  'expenses.manage': 'Record and change expenses',
  'tax.view': 'See tax records',
  'tax.manage': 'Change tax records',
  'reports.view': 'See figures and reports',
  'workers.view': 'See workers',
  'workers.manage': 'Change workers, hours and pay',
  'jobs.view': 'View jobs',
  'jobs.manage': 'Edit jobs',
  'bank.import': 'Import bank statements',
  'bank.confirm': 'Confirm bank payments',
  'users.manage': 'Manage users',
  'settings.manage': 'Change settings',
  'audit.view': 'See the activity history',
  'notes.manage': 'Use the notebook',
  'notes.admin': 'See and change everyone’s notes',
  'backup.manage': 'Save and restore backups',
  'accountant.export': 'Export files for the accountant',
}

const isOwner = ({ role }: { role: Role }) => role === 'Owner'

/** A company in the cloud has its users there. */
const managedHere = ({ state, D, allowed }: UxContext) =>
  !state.workspace.storage.cloudLinked && !D().cloud114 && isAdmin(state) && allowed('users.manage')

/** Only an Owner touches an Owner. */
const editable = (ux: UxContext, user: LocalUser) => managedHere(ux) && (!isOwner(user) || isOwner(ux.state.currentUser))

/** Nobody shuts themselves out, and one Owner always remains. */
function accessChangeable(ux: UxContext, user: LocalUser) {
  const activeOwners = ux.localUsers().filter(other => isOwner(other) && other.active)
  return editable(ux, user) && user.id !== ux.state.currentUser.id && (!user.active || !isOwner(user) || activeOwners.length > 1)
}

const transferable = (ux: UxContext, user: LocalUser) =>
  managedHere(ux) && isOwner(ux.state.currentUser) && user.active && user.id !== ux.state.currentUser.id

function accounts(ux: UxContext): Markup {
  const { T, head, state } = ux
  if (state.workspace.travel) return head(T('Users & Access'), T(ONLY_IN_OFFICE))
  if (!managedHere(ux)) {
    const elsewhere =
      'Local users can be managed by a permitted Owner or Admin in a local business. Cloud company access is managed separately in Access.'
    return head(T('Users & Access'), T(elsewhere))
  }
  const row = (user: LocalUser) => {
    const { id, name, role, active } = user
    return {
      main: name,
      details: [T(ROLE_LABELS[role]), ' · ', T(active ? 'Active @user' : 'Disabled')],
      end: [
        editable(ux, user) && B('x4-user-edit', T('Edit / reset password'), { class: 'small', id }),
        transferable(ux, user) && B('x4-transfer', T('Transfer ownership'), { class: 'small', id }),
        accessChangeable(ux, user) &&
          (active
            ? B('x4-user-disable', T('Disable access'), { class: 'small danger', id })
            : B('x4-user-enable', T('Re-enable access'), { class: 'small', id })),
      ],
    }
  }
  return html`${head(
    T('Users & Access'),
    T('Each business has its own users and permissions.'),
    B('x4-user-new', T('Add user'), { class: 'primary', icon: 'add' }),
  )}
    ${notice(
      T('Owner resets a forgotten user password here. No universal master password exists. Keep this computer and recovery key secure.'),
    )}
    ${card(items(ux.localUsers().map(row)))}
    <small>${T(
      'Disabling access prevents this local user from signing in. Their name and activity history remain in this business. This does not delete a Google or ZRN online account.',
    )}</small>`
}

/** The form of a user, or of a new one. Rights are chosen one by one only for the role that has none of its own. */
function userForm({ T, localUsers }: UxContext, { id = '' }: Modal): Markup {
  const user = localUsers().find(user => user.id === id)
  const role = user?.role ?? 'Staff'
  const roles = Object.keys(ROLES) as Role[]
  return html`<form data-form="x4-user">
    <input type="hidden" name="id" value="${id}">
    ${grid(
      field(T('Login name'), 'name', { value: user?.name, required: true, maxlength: 80, autocomplete: 'off' }),
      select(
        T('Role'),
        'role',
        roles.map(name => [name, T(ROLE_LABELS[name])]),
        role,
        { wide: true, hint: T(ROLE_TEXTS[role]) },
      ),
      field(T(user ? 'New password (4+ characters; blank to keep)' : 'Password (4+ characters)'), 'password', {
        type: 'password',
        required: !user,
        autocomplete: 'new-password',
        wide: true,
      }),
    )}
    ${check(T('Active account'), 'active', { checked: user?.active !== false })}
    ${fold(
      T('Custom role permissions'),
      html`<div class="grid">${PERMISSIONS.map(right =>
        check(T(RIGHTS[right]), `p_${right}`, { checked: user?.permissions.includes(right), hint: right }),
      )}</div>`,
      { open: role === 'Custom' },
    )}
    ${buttons(submit(T('Save account')), B('close', T('Cancel')))}
  </form>`
}

/** Tells whether the page still shows the same business, the same signed-in user and this user as they were. */
const scopeOf = ({ currentAccessScope }: UxContext, { id, name, role, active, permissions }: LocalUser) =>
  JSON.stringify([currentAccessScope(), id, name, role, active, permissions])

async function setAccess(ux: UxContext, user: LocalUser, active: boolean) {
  if (user.active === active) return
  const scope = scopeOf(ux, user)
  const unchanged = () => {
    const now = ux.localUsers().find(({ id }) => id === user.id)
    return now !== undefined && scopeOf(ux, now) === scope && accessChangeable(ux, now)
  }
  const question = active
    ? 'Re-enable local access for “{user}” in business “{business}” with their saved role and password?'
    : 'Disable local access for “{user}” in business “{business}”? Their name and activity history will remain.'
  if (!(await confirm(ux.T(question, { user: user.name, business: ux.state.business.label }))) || !unchanged()) return
  // Without a password the one they have stays.
  const { id, name, role, permissions } = user
  const next = await ux.call('local-user-save', { id, name, role, permissions, active })
  if (unchanged() && 'data' in next) ux.receive(next)
}

async function transfer(ux: UxContext, id: string) {
  if (!(await confirm(ux.T('Transfer ownership to this account? Your role becomes Admin.')))) return
  ux.receive(await ux.call('ownership-transfer', { id, confirm: true }))
}

/** Does something to a user, as long as there is one of that id who allows it. */
const withUser =
  (may: (ux: UxContext, user: LocalUser) => boolean, work: (ux: UxContext, user: LocalUser) => unknown) =>
  async (ux: UxContext, id: string) => {
    const user = ux.localUsers().find(user => user.id === id)
    if (user && may(ux, user)) await work(ux, user)
  }

export const pages = {
  users: { label: 'Local accounts', short: 'Users', right: 'users.manage', draw: accounts },
} satisfies Pages

export const actions = {
  'x4-user-new': { atOnce: true, do: ux => managedHere(ux) && ux.open({ type: 'x4-user' }) },
  'x4-user-edit': { atOnce: true, do: withUser(editable, (ux, { id }) => ux.open({ type: 'x4-user', id })) },
  'x4-user-disable': withUser(accessChangeable, (ux, user) => setAccess(ux, user, false)),
  'x4-user-enable': withUser(accessChangeable, (ux, user) => setAccess(ux, user, true)),
  'x4-transfer': withUser(transferable, (ux, { id }) => transfer(ux, id)),
} satisfies Actions

export const dialogs = {
  'x4-user': { title: ({ T }, { id }) => T(id ? 'Edit / reset password' : 'Add user'), draw: userForm },
} satisfies Dialogs

export const forms = {
  'x4-user': { send: saveUser, change: { role: showRights } },
} satisfies Forms

async function saveUser(ux: UxContext, { id = '', name = '', role = '', password = '', ...values }: FormValues) {
  const permissions = PERMISSIONS.filter(right => `p_${right}` in values)
  const next = await ux.call('local-user-save', { id, name, role, password, permissions, active: 'active' in values })
  if ('locked' in next) {
    await ux.call('session-lock')
    return
  }
  ux.close()
  ux.receive(next)
}

/** What the chosen role may do. The one without rights of its own shows them at once. */
function showRights({ T }: UxContext, { value, form }: Field) {
  const hint = form?.querySelector('#role-hint')
  if (hint && isRole(value)) hint.textContent = T(ROLE_TEXTS[value])
  const section = form?.querySelector('details')
  if (section && value === 'Custom') section.open = true
}
