import { B } from '../../shared/builders.ts'
import { html } from '../../shared/markup.ts'
import type { Modal } from '../context.ts'
import { element } from '../common/paint.ts'
import { focusable, focusBack, topQuestion } from '../common/layers.ts'
import { dialogOf } from './dialog.ts'
import { placePopover } from './popover-place.ts'
import type { Modals, Shell } from './shell.ts'
import type { ContextPopover } from './state.ts'

/** Help goes away by itself once nobody has looked at it for so long. */
const HELP_STAYS = 10_000

const titleBar = () => Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--window-chrome-height')) || 0

/** What the panel belongs to: the whole strip of counters, or the button alone. */
const anchorOf = (trigger: HTMLElement) => trigger.closest<HTMLElement>('.kpi-strip') ?? trigger

export function contextPopover(shell: Shell): Omit<Modals, 'open' | 'close' | 'closeAll' | 'renderModal'> {
  const { page } = shell

  function positionContextPopover() {
    const popover = page.contextPopover
    if (!popover) return
    const { panel, trigger, isHelp } = popover
    const box = (isHelp ? trigger : anchorOf(trigger)).getBoundingClientRect()
    const top = Math.max(12, titleBar())
    const { width, height } = visualViewport ?? { width: innerWidth, height: innerHeight }
    // Measured at its full height, it forgets how far it is scrolled.
    const { scrollTop } = panel
    // Help stands beside the menu, not over it, and is rather wide than high: below it is the page that it explains.
    const wanted = isHelp ? { width: 400, height: 300, isRight: true } : { width: 560, height: 560 }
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
    if (panel.scrollTop !== scrollTop) panel.scrollTo({ top: scrollTop, behavior: 'instant' })
  }

  const isAlone = ({ isHelp, hovered, panel }: ContextPopover) => isHelp && !hovered && !panel.contains(document.activeElement)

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

  function closeContextPopover({ restore = true } = {}) {
    const popover = page.contextPopover
    if (!popover) return
    page.contextPopover = null
    const { root, trigger, model, follow, helpTimer } = popover
    clearTimeout(helpTimer)
    follow.disconnect()
    root.remove()
    trigger.setAttribute('aria-expanded', 'false')
    trigger.removeAttribute('aria-controls')
    const { entry, context } = shell.registry.dialog(model.type) ?? {}
    if (entry?.closing && context) entry.closing(context(), model)
    if (restore) focusBack(trigger)
  }

  function openContextPopover(model: Modal) {
    const { T } = shell
    const clicked = page.actionTrigger
    const trigger = clicked?.dataset['action'] === model.type ? clicked : (document.activeElement as HTMLElement)
    const before = page.contextPopover
    closeContextPopover({ restore: before?.trigger === trigger })
    // The button that opened it closes it again.
    if (before?.trigger === trigger && before.model.type === model.type) return
    const { entry, context } = shell.registry.dialog(model.type) ?? {}
    const isHelp = entry?.popover === 'help'
    if (!isHelp && !shell.allowed('settings.manage')) return

    const { title, body } = dialogOf(shell, model)
    const root = element(html`<div class="context-popover-root">
      <section id="contextPopover" class="context-popover ${isHelp && 'context-help'}" role="dialog" aria-label="${title}">
        <div class="context-popover-head"><h2>${title}</h2>${isHelp && B('nav', T('Help'), { class: 'small', 'data-view': 'help' })}<button type="button" class="closebtn" data-action="context-popover-close" aria-label="${T('Close')}">×</button></div>
        ${body}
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
      isHelp,
      follow: new ResizeObserver(positionContextPopover),
      remaining: HELP_STAYS,
      started: 0,
      hovered: false,
    }
    page.contextPopover = popover
    document.body.append(root)
    trigger.setAttribute('aria-expanded', 'true')
    trigger.setAttribute('aria-controls', panel.id)
    popover.follow.observe(anchorOf(trigger))
    if (entry?.drawn && context) entry.drawn(context(), model)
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

  return { openContextPopover, closeContextPopover, positionContextPopover }
}

/**
 * The Tab key leads from the button into its panel, though that stands at the page's end, and from its last element back to the button. Help
 * then goes, so that it doesn't lie over what comes next. What is chosen in another panel waits to be saved: it stays, and so does the focus.
 */
function tab({ panel, trigger, isHelp }: ContextPopover, event: KeyboardEvent, close: () => void) {
  const { activeElement } = document
  const inside = focusable(panel)
  const [first, last] = [inside[0], inside.at(-1)]
  if (activeElement === trigger && !event.shiftKey) {
    event.preventDefault()
    first?.focus()
  } else if (activeElement === first && event.shiftKey) {
    event.preventDefault()
    trigger.focus()
  } else if (activeElement === last && !event.shiftKey && trigger.isConnected) {
    if (isHelp) {
      // The browser goes on from the button.
      close()
      return
    }
    event.preventDefault()
    trigger.focus({ preventScroll: true })
  } else if (!panel.contains(activeElement)) return
  // A dialog below would take the focus back.
  event.stopImmediatePropagation()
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
      if (!page.contextPopover || topQuestion()) return
      if (event.key === 'Tab') tab(page.contextPopover, event, shell.closeContextPopover)
      if (event.key !== 'Escape') return
      event.preventDefault()
      event.stopImmediatePropagation()
      shell.closeContextPopover()
    },
    true,
  )
}
