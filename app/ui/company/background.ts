// What the program does while nobody looks: in the tray, and when the user has left the computer.
import { actions as buttons, card, check, field, grid, select, submit } from '../../shared/builders.ts'
import { attributes, html, type Markup } from '../../shared/markup.ts'
import type { Field, Forms, FormValues, Pages, UxContext } from '../context.ts'

function background({ D, T, head, state, exists }: UxContext): Markup {
  const { preferences, lockMinutes } = D()
  const { closeAction, startWithWindows, autoLock, notificationSounds } = preferences
  const minutes = { type: 'number', min: 1, max: 240, step: 1, required: true, value: lockMinutes } as const
  return html`${head(T('Background & lock'), T('Choose what happens when you close this business.'))}
    ${card(html`<form class="stack" data-form="x4-background">
      ${state.workspace.trayAvailable && inTray()}
      ${grid(field(T('Inactivity lock, minutes'), 'lockMinutes', minutes))}
      ${check(T('Automatic lock'), 'autoLock', { checked: autoLock !== false })}
      ${exists('notebook') && check(T('Reminder sounds'), 'notificationSounds', { checked: notificationSounds })}
      ${exists('notebook') && html`<small>${T('Reminders pause after full Exit. Scheduled email needs internet and an unlocked session.')}</small>`}
      ${buttons(submit(T('Save')))}
    </form>`)}`

  function inTray() {
    return html`
      ${check(T('Allow background mode'), 'background', {
        checked: preferences.background,
        hint: T('Off: closing the window exits the program. On: it can stay in the tray. Exit always closes it completely.'),
      })}
      <div${attributes({ class: 'stack', hidden: !preferences.background })}>
        ${grid(
          select(
            T('When background mode is allowed'),
            'closeAction',
            [
              ['tray', T('Keep in tray')],
              ['ask', T('Ask every time')],
            ],
            closeAction === 'ask' ? 'ask' : 'tray',
          ),
        )}
        ${state.workspace.startupAvailable && check(T('Start with Windows in the tray'), 'startWithWindows', { checked: startWithWindows })}
      </div>`
  }
}

/** What only works in the background is offered only then. */
function showBackground(_ux: UxContext, field: Field) {
  const { form, checked } = field as HTMLInputElement
  const start = form?.querySelector<HTMLInputElement>('[name="startWithWindows"]')
  const choices = form?.querySelector<HTMLElement>('div.stack')
  if (choices) choices.hidden = !checked
  if (start && !checked) start.checked = false
}

async function saveBackground({ D, T, call, notify, receive, state }: UxContext, values: FormValues) {
  const isOn = 'background' in values
  const { background, closeAction = 'exit', startWithWindows } = D().preferences
  const next = await call('background-settings-save', {
    // What this computer can't do stays as it was chosen on another one.
    ...(state.workspace.trayAvailable
      ? {
          background: isOn,
          closeAction: isOn && values['closeAction'] === 'ask' ? 'ask' : isOn ? 'tray' : 'exit',
          startWithWindows: isOn && 'startWithWindows' in values,
        }
      : { background, closeAction, startWithWindows }),
    autoLock: 'autoLock' in values,
    notificationSounds: 'notificationSounds' in values,
    lockMinutes: values['lockMinutes'] ?? '',
  })
  receive(next)
  notify(T('Preferences saved'))
}

export const pages = {
  background: { label: 'Background & lock', short: 'Background', right: 'settings.manage', draw: background },
} satisfies Pages

export const forms = {
  'x4-background': { send: saveBackground, change: { background: showBackground } },
} satisfies Forms
