import type { MenuItem } from '../../host.ts'
import type { GuardFunctions, GuardGiven, GuardMessage } from '../messages.ts'

// Runs in every frame beside the page's scripts, in a context of its own: they can neither see nor change it. The main side
// hands over the text of this function, so it can only use what it is given.

export default ({ binding, name, startPage, title, fixedTitle }: GuardGiven) => {
  const context = globalThis as unknown as Record<string, unknown>
  const send = context[binding] as (message: string) => void
  const tell = (message: GuardMessage) => send(JSON.stringify(message))

  // The browser's own keys open browser windows, developer tools or another page. Editing keys and typed signs stay.
  const editing = /^C ([acvxyz]|[-+=0]|Backspace|Delete|Insert)$|^CS [z+]$|^CS? (Arrow.+|Home|End)$/i
  addEventListener(
    'keydown',
    event => {
      const held = (event.ctrlKey || event.metaKey ? 'C' : '') + (event.altKey ? 'A' : '') + (event.shiftKey ? 'S' : '')
      const contextMenu = held === 'S' && event.key === 'F10'
      const command =
        (/^F\d/.test(event.key) && !contextMenu) ||
        (held === 'S' && event.key === 'Escape') ||
        (/[CA]/.test(held) && !editing.test(`${held} ${event.key}`))
      if (command && !event.getModifierState('AltGraph')) event.preventDefault()
    },
    true,
  )

  // A link that the page doesn't handle itself leads nowhere, only mail goes to the mail program.
  const follow = (event: Event) => {
    const link = event.target instanceof Element ? event.target.closest('a') : null
    if (!link?.href || event.defaultPrevented || link.getAttribute('href')?.startsWith('#')) return
    event.preventDefault()
    if (link.protocol === 'mailto:') tell({ mail: link.href })
  }
  addEventListener('click', follow)
  addEventListener('auxclick', follow)

  // A file or a link that is dropped on the page would open in a browser window. Into a field, text may go.
  addEventListener('dragover', event => {
    const field = event.target instanceof Element && event.target.closest('input, textarea')
    if (event.defaultPrevented || (field && !event.dataTransfer?.types.includes('Files'))) return
    event.preventDefault()
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'none'
  })

  let place = { x: 0, y: 0 }
  addEventListener('contextmenu', event => {
    event.preventDefault()
    const target = event.target as HTMLElement
    const field = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement ? target : undefined
    const selectedText = String(getSelection())
    const editable = field ? document.queryCommandEnabled('insertText') : target.isContentEditable
    const enabled = (command: string) => document.queryCommandEnabled(command)
    place = { x: event.clientX, y: event.clientY }
    tell({
      menu: {
        ...place,
        editable,
        selectedText,
        control: field?.type ?? '',
        can: {
          undo: enabled('undo'),
          redo: enabled('redo'),
          cut: enabled('cut'),
          copy: enabled('copy'),
          // The browser never tells whether something can be pasted.
          paste: editable,
          delete: editable && selectedText !== '',
          selectAll: enabled('selectAll'),
        },
      },
    })
  })

  if (window !== window.top) return

  // The browser asks before it closes the window, and the main side answers.
  let isLeft = false
  addEventListener('beforeunload', event => isLeft || event.preventDefault())

  const moved = () => tell({ moved: true })
  addEventListener('resize', moved)
  addEventListener('focus', moved)
  document.addEventListener('visibilitychange', moved)
  ;(screen as Screen & EventTarget).addEventListener('change', () => tell({ displays: true }))
  if (document.readyState === 'complete') tell({ loaded: location.href })
  else addEventListener('load', () => tell({ loaded: location.href }), { once: true })

  const parsed = (then: () => void) =>
    document.readyState === 'loading' ? document.addEventListener('DOMContentLoaded', then, { once: true }) : then()

  if (title !== null) {
    parsed(() => {
      const keep = () => {
        if (document.title !== title && (fixedTitle || !document.title)) document.title = title
      }
      keep()
      if (fixedTitle) new MutationObserver(keep).observe(document.head, { childList: true, subtree: true, characterData: true })
    })
  }

  if (location.href === startPage) {
    parsed(() => {
      const app = document.getElementById('app')
      if (!app) return
      const changes = new MutationObserver(look)
      function look() {
        if (!app?.firstElementChild || app.querySelector('.startup-shell')) return
        changes.disconnect()
        tell({ signal: 'first-screen' })
        requestAnimationFrame(() => requestAnimationFrame(() => tell({ signal: 'first-paint' })))
      }
      changes.observe(app, { childList: true })
      look()
    })
  }

  const styled = (element: HTMLElement, style: string) => {
    const root = element.attachShadow({ mode: 'closed' })
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(style)
    root.adoptedStyleSheets = [sheet]
    return root
  }

  let closeMenu = () => {}

  /** The focus stays where the text is, so that the command finds it. */
  function menu(items: readonly MenuItem[]) {
    closeMenu()
    const element = document.createElement('div')
    element.popover = 'manual'
    const list = document.createElement('menu')
    list.setAttribute('role', 'menu')
    const buttons = items.map(item => {
      const button = document.createElement('button')
      button.setAttribute('role', 'menuitem')
      button.textContent = item.label
      button.disabled = !item.enabled
      button.addEventListener('click', () => {
        closeMenu()
        tell({ role: item.role })
      })
      button.addEventListener('pointerenter', () => choose(button))
      return button
    })
    const usable = buttons.filter(button => !button.disabled)
    const choose = (chosen: Element | undefined) => {
      for (const button of buttons) button.toggleAttribute('data-chosen', button === chosen)
    }
    list.append(...buttons)
    styled(
      element,
      `:host { margin: 0; border: 0; padding: 0; background: none; inset: auto; overflow: visible }
      menu { margin: 0; padding: 4px; display: grid; min-width: 11rem; border-radius: 8px; font-size: var(--text, 15px); line-height: 1.4;
        background: var(--surface, Canvas); color: var(--ink, CanvasText); border: 1px solid var(--line, GrayText); box-shadow: 0 6px 24px #0005 }
      button { all: unset; padding: 5px 12px; border-radius: 5px; cursor: default }
      button[data-chosen] { background: var(--raised, Highlight) }
      button:disabled { opacity: .5 }`,
    ).append(list)

    const key = (event: KeyboardEvent) => {
      event.preventDefault()
      event.stopImmediatePropagation()
      const now = usable.findIndex(button => button.hasAttribute('data-chosen'))
      if (event.key === 'ArrowDown') choose(usable[(now + 1) % usable.length])
      else if (event.key === 'ArrowUp') choose(usable.at(now < 1 ? -1 : now - 1))
      else if (event.key === 'Enter' || event.key === ' ') usable[now]?.click()
      else if (event.key === 'Escape') closeMenu()
    }
    const outside = (event: Event) => {
      if (event.target !== element) closeMenu()
    }
    const ends = ['pointerdown', 'blur', 'resize', 'scroll'] as const
    closeMenu = () => {
      closeMenu = () => {}
      removeEventListener('keydown', key, true)
      for (const end of ends) removeEventListener(end, outside, true)
      element.remove()
    }
    element.addEventListener('mousedown', event => event.preventDefault())
    // All that lies outside a modal dialog is out of reach.
    ;([...document.querySelectorAll('dialog:modal')].at(-1) ?? document.body).append(element)
    element.showPopover()
    const { width, height } = element.getBoundingClientRect()
    element.style.left = `${Math.max(0, Math.min(place.x, innerWidth - width))}px`
    element.style.top = `${Math.max(0, place.y + height > innerHeight ? place.y - height : place.y)}px`
    addEventListener('keydown', key, true)
    for (const end of ends) addEventListener(end, outside, true)
  }

  let uncover = () => {}

  /** While a dialog window is open, its parent takes no input but stays in sight. */
  function cover(on: boolean) {
    uncover()
    if (!on) return
    const element = document.createElement('dialog')
    element.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; max-width: none; max-height: none; opacity: 0'
    const show = () => element.showModal()
    const reached = (event: Event) => {
      event.preventDefault()
      event.stopImmediatePropagation()
      tell({ covered: true })
    }
    const events = ['keydown', 'mousedown', 'focus'] as const
    uncover = () => {
      uncover = () => {}
      for (const event of events) removeEventListener(event, reached, event !== 'focus')
      element.removeEventListener('close', show)
      element.close()
      element.remove()
    }
    element.addEventListener('cancel', event => event.preventDefault())
    element.addEventListener('close', show)
    document.documentElement.append(element)
    show()
    for (const event of events) addEventListener(event, reached, event !== 'focus')
  }

  const leave = () => {
    isLeft = true
  }

  context[name] = { menu, cover, leave } satisfies GuardFunctions
}
