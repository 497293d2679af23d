import { B } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { Figure, Preferences } from '../../shared/records.ts'
import type { FormValues, Modal } from '../context.ts'
import { element } from '../common/paint.ts'
import { topQuestion } from '../common/layers.ts'
import { dialogOf } from './dialog.ts'
import { placePopover } from './popover-place.ts'
import type { Modals, Shell } from './shell.ts'
import type { ContextPopover } from './state.ts'

const HELP = 'wf-how'
const COUNTERS = 'x6-kpi-settings'

/** Help goes away by itself once nobody has looked at it for so long. */
const HELP_STAYS = 10_000

export const isPopover = ({ type }: Modal) => type === HELP || type === COUNTERS

const titleBar = () => Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--window-chrome-height')) || 0

const strip = () => document.querySelector<HTMLElement>('.kpi-strip')

/** The settings in the open form, as they would be saved. */
function typedCounters(form: HTMLFormElement): NonNullable<Preferences['kpi']> {
  const values = Object.fromEntries(new FormData(form)) as FormValues
  const place = (metric: string) => Number(values[`order-${metric}`]) || 0
  const metrics = [...form.querySelectorAll<HTMLInputElement>('input[type=checkbox]:checked')]
    .map(({ name }) => name)
    .filter(name => name !== 'visible' && name !== 'pinned')
    .toSorted((a, b) => place(a) - place(b)) as Figure[]
  return { visible: 'visible' in values, pinned: 'pinned' in values, preset: values['preset'] ?? 'month', metrics }
}

export function contextPopover(shell: Shell): Omit<Modals, 'open' | 'close' | 'closeAll' | 'renderModal'> {
  const { page } = shell

  function positionContextPopover() {
    const popover = page.contextPopover
    if (!popover) return
    const { panel, trigger, model } = popover
    const isHelp = model.type === HELP
    const box = ((!isHelp && trigger.closest('.kpi-strip')) || trigger).getBoundingClientRect()
    const top = Math.max(12, titleBar())
    const { width, height } = visualViewport ?? { width: innerWidth, height: innerHeight }
    const wanted = isHelp ? { width: 320, height: 300 } : { width: 560, height: 560 }
    Object.assign(panel.style, { width: `${Math.min(wanted.width, width - 24)}px`, maxHeight: '' })
    // A repaint may have taken the trigger away: then the panel stays where it was opened.
    const anchor = box.height ? box : popover.anchor
    const found =
      popover.scope === shell.currentAccessScope() &&
      placePopover(anchor, { width, height }, top, { ...wanted, content: panel.offsetHeight })
    if (!found) {
      closeContextPopover({ restore: false })
      return
    }
    const heightOf = (part: string) => panel.querySelector<HTMLElement>(part)?.offsetHeight ?? 0
    Object.assign(panel.style, {
      maxHeight: `${found.maxHeight}px`,
      left: `${found.left}px`,
      top: `${found.top}px`,
      // So that the head and the buttons never cover the focused field.
      scrollPaddingTop: `${heightOf('.context-popover-head') + 8}px`,
      scrollPaddingBottom: `${heightOf('.kpi-panel-actions') + 8}px`,
    })
  }

  const isAlone = ({ model, hovered, panel }: ContextPopover) => model.type === HELP && !hovered && !panel.contains(document.activeElement)

  function countDown(popover: ContextPopover) {
    if (page.contextPopover !== popover || popover.helpTimer || !isAlone(popover)) return
    popover.started = performance.now()
    popover.helpTimer = setTimeout(() => {
      if (page.contextPopover === popover) closeContextPopover({ restore: false })
    }, popover.remaining)
  }

  function pause(popover: ContextPopover) {
    if (!popover.helpTimer) return
    clearTimeout(popover.helpTimer)
    popover.helpTimer = undefined
    popover.remaining = Math.max(0, popover.remaining - (performance.now() - popover.started))
  }

  /** The form of the counter settings, while it is open. */
  const counterForm = () => page.contextPopover?.panel.querySelector<HTMLFormElement>(`[data-form="${COUNTERS}"]`)

  async function paintCounters() {
    const place = strip()
    if (!page.state || !place) return
    const form = counterForm()
    const { preferences } = shell.D()
    const kpi = form ? typedCounters(form) : preferences.kpi
    if (form) {
      place.classList.add('kpi-previewing')
      document.documentElement.classList.add('kpi117-expanded')
    }
    place.hidden = kpi?.visible === false
    place.classList.toggle('pinned', kpi?.pinned === true)
    const records = { ...shell.D(), preferences: { ...preferences, ...(kpi && { kpi }) } }
    try {
      for (const { module } of shell.registry.screens) await module.counters?.({ ...shell.ux(), D: () => records })
      positionContextPopover()
    } catch (error) {
      shell.showFailure(error)
    }
  }

  function closeContextPopover({ restore = true, repaint = true } = {}) {
    const popover = page.contextPopover
    if (!popover) return
    page.contextPopover = null
    const { root, trigger, model, expanded, helpTimer } = popover
    clearTimeout(helpTimer)
    root.remove()
    trigger.setAttribute('aria-expanded', 'false')
    trigger.removeAttribute('aria-controls')
    if (model.type === COUNTERS) {
      strip()?.classList.remove('kpi-previewing')
      document.documentElement.classList.toggle('kpi117-expanded', expanded)
      if (repaint) void paintCounters()
    }
    if (restore && trigger.isConnected) trigger.focus({ preventScroll: true })
  }

  function openContextPopover(model: Modal) {
    const { T } = shell
    const clicked = page.actionTrigger
    const trigger = clicked?.dataset['action'] === model.type ? clicked : (document.activeElement as HTMLElement)
    const before = page.contextPopover
    closeContextPopover({ restore: before?.trigger === trigger })
    // The button that opened it closes it again.
    if (before?.trigger === trigger && before.model.type === model.type) return
    const isHelp = model.type === HELP
    if (!isHelp && !shell.allowed('settings.manage')) return

    const { title, body } = dialogOf(shell, model)
    const root = element(html`<div class="context-popover-root">
      <section id="contextPopover" class="context-popover ${isHelp ? 'context-help' : 'context-counters'}" role="dialog" aria-label="${title}">
        <div class="context-popover-head"><h2>${title}</h2><button type="button" class="closebtn" data-action="context-popover-close" aria-label="${T('Close')}">×</button></div>
        ${body}
        ${isHelp && shell.registry.exists('help') && B('nav', T('Help'), { class: 'small', 'data-view': 'help' })}
      </section>
    </div>`)
    const panel = root.querySelector('section') as HTMLElement
    const popover: ContextPopover = {
      root,
      panel,
      model,
      trigger,
      anchor: trigger.getBoundingClientRect(),
      scope: shell.currentAccessScope(),
      expanded: document.documentElement.classList.contains('kpi117-expanded'),
      remaining: HELP_STAYS,
      started: 0,
      hovered: false,
    }
    page.contextPopover = popover
    document.body.append(root)
    trigger.setAttribute('aria-expanded', 'true')
    trigger.setAttribute('aria-controls', panel.id)
    panel.addEventListener('input', () => void paintCounters())
    // Its way to the whole help leads away from what it explains.
    panel.querySelector('[data-action="nav"]')?.addEventListener('click', () => closeContextPopover({ restore: false }))
    positionContextPopover()
    if (page.contextPopover !== popover) return
    if (!isHelp) {
      panel.querySelector<HTMLElement>('button, input, select')?.focus({ preventScroll: true })
      return
    }
    trigger.focus({ preventScroll: true })
    const hover = (hovered: boolean) => () => {
      popover.hovered = hovered
      if (hovered) pause(popover)
      else countDown(popover)
    }
    panel.addEventListener('pointerenter', hover(true))
    panel.addEventListener('pointerleave', hover(false))
    panel.addEventListener('focusin', () => pause(popover))
    // Only after the event is it known where the focus has gone.
    panel.addEventListener('focusout', () => setTimeout(() => countDown(popover)))
    countDown(popover)
  }

  return { openContextPopover, closeContextPopover, positionContextPopover, paintCounters }
}

/** The panel follows its anchor, and goes as soon as the user turns to something else. */
export function listenToPopover(shell: Shell) {
  const { page } = shell
  addEventListener('resize', shell.positionContextPopover)
  visualViewport?.addEventListener('resize', shell.positionContextPopover)
  addEventListener('scroll', shell.positionContextPopover, true)
  document.addEventListener('pointerdown', ({ target }) => {
    const { panel, trigger } = page.contextPopover ?? {}
    if (panel && !panel.contains(target as Node) && !trigger?.contains(target as Node)) shell.closeContextPopover()
  })
  // Ahead of every other key handling: a dialog below stays open.
  document.addEventListener(
    'keydown',
    event => {
      if (event.key !== 'Escape' || !page.contextPopover || topQuestion()) return
      event.preventDefault()
      event.stopImmediatePropagation()
      shell.closeContextPopover()
    },
    true,
  )
}
