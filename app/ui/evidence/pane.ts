// A stored original beside the form that is filled from it: one page at a time, as a picture.
import { B, original } from '../../shared/builders.ts'
import { html, type Markup, nothing } from '../../shared/markup.ts'
import type { OriginalContent } from '../../shared/operations/evidence.ts'
import type { VisibleRecords } from '../../shared/state.ts'
import type { Translate } from '../../shared/texts/index.ts'
import { PDF_FAILURES } from '../../shared/pdf-preview.ts'
import { paint } from '../common/paint.ts'
import type { Actions, Modal, UxContext } from '../context.ts'
import * as pdf from './pdf-preview.ts'

interface Picture extends OriginalContent {
  pages?: number
  engine?: string
}

/** Whose pages are shown. A dialog that shows an original says where it comes from. */
export interface PageSource {
  /** Tells one original from another. */
  key: string
  load(page: number): Promise<Picture>
}

interface Loaded {
  key: string
  picture?: Picture
  /** Address of the picture's bytes. */
  url?: string
}

// There is one pane on the page at most, and its picture is kept while the dialog around it is drawn again.
let loaded: Loaded | null = null
let source: PageSource | null = null

const slot = () => document.querySelector<HTMLElement>('#evidence-preview-content')
const tools = () => document.querySelector('#evidence-preview-tools')

/** Lets the picture go. What is still being drawn comes to nothing. */
export function release() {
  if (loaded && !loaded.picture) pdf.cancel()
  if (loaded?.url) URL.revokeObjectURL(loaded.url)
  loaded = null
}

export function reset() {
  release()
  source = null
}

const pageOf = (modal: Modal) => Number(modal['previewPage'] ?? 1)
const zoomOf = (modal: Modal) => Number(modal['previewZoom'] ?? 100)

/** The place of the picture. `more` stands beside its tools. */
export const pane = (T: Translate, more?: Markup | false) =>
  original(T('Original document preview'), T('Loading document…'), html`<span class="row" id="evidence-preview-tools"></span>${more}`)

const address = ({ data, type }: Picture) =>
  URL.createObjectURL(new Blob([Uint8Array.from(atob(data), sign => sign.charCodeAt(0))], { type }))

/** Draws the picture and its tools. Whoever turns page after page by keyboard stays on the button, though it is a new one. */
function redraw(picture: Markup, buttons: Markup) {
  const all = () => [...document.querySelectorAll<HTMLElement>('.original button')]
  const pressed = all().indexOf(document.activeElement as HTMLElement)
  paint(slot(), picture)
  paint(tools(), buttons)
  if (pressed >= 0 && document.activeElement === document.body) (all()[pressed] ?? all().at(-1))?.focus({ preventScroll: true })
}

function show(ux: UxContext, modal: Modal, kept: Loaded) {
  const { T } = ux
  const place = slot()
  const { picture } = kept
  if (!place || !picture || kept !== loaded) return
  const [zoom, page] = [zoomOf(modal), pageOf(modal)]
  kept.url ??= address(picture)
  place.dataset['preview'] = 'ready'
  place.dataset['engine'] = picture.engine ?? 'image'
  delete place.dataset['failure']
  const { pages } = picture
  redraw(
    html`<img src="${kept.url}" alt="${picture.name}" style="width: ${zoom}%; max-width: none">`,
    html`${B('ev-zoom', T('Zoom out'), { class: 'small', id: String(zoom - 25) })}<span>${zoom}%</span>${B('ev-zoom', T('Zoom in'), { class: 'small', id: String(zoom + 25) })}
    ${
      pages !== undefined &&
      html`${B('ev-page', T('Previous'), { class: 'small', id: String(Math.max(1, page - 1)) })}<span>${page} / ${pages}</span>${B('ev-page', T('Next'), { class: 'small', id: String(Math.min(pages, page + 1)) })}`
    }`,
  )
  // A photo that was copied in part begins like a whole one.
  place.querySelector('img')?.addEventListener('error', () => kept === loaded && fail(ux, {}), { once: true })
}

function fail({ T }: UxContext, error: { code?: string; message?: string }) {
  const place = slot()
  if (!place) return
  const reason = `${error.code ?? ''} ${error.message ?? ''}`
  const failure = PDF_FAILURES.find(code => reason.includes(code)) ?? 'PDF_PREVIEW_UNAVAILABLE'
  Object.assign(place.dataset, { preview: 'error', failure })
  // An original that isn't in its store can't be saved either: the refusal says what brings it back.
  const text = error.code?.startsWith('LOCAL_OBJECT_')
    ? error.message
    : failure === 'PDF_PASSWORD_REQUIRED'
      ? T('This PDF needs a password. Save the original to open it in a PDF reader.')
      : T('Preview is unavailable. Save the original to open it separately.')
  redraw(html`<p>${text}</p>${B('ev-preview-retry', T('Retry preview'))}`, nothing)
}

/** Fills the pane of a dialog that was just drawn. Only one that shows another page, or another original, asks for a picture. */
export function showOriginal(ux: UxContext, modal: Modal, from: PageSource) {
  source = from
  if (!slot()) return
  const key = `${from.key}:${pageOf(modal)}`
  if (loaded?.key !== key) {
    release()
    const next: Loaded = { key }
    loaded = next
    const place = slot()
    if (place) place.dataset['preview'] = 'loading'
    from
      .load(pageOf(modal))
      .then(picture => {
        next.picture = picture
        show(ux, modal, next)
      })
      .catch((error: Error) => {
        if (loaded !== next) return
        loaded = null
        fail(ux, error)
      })
  } else {
    show(ux, modal, loaded)
  }
}

// ---- The receipt of an expense

type Expense = VisibleRecords['expenses'][number]

const hasReceipt = (modal: Modal, expense: Expense | undefined) => Boolean(modal['attachmentName'] ?? expense?.attachment)

/** The left column of an expense: its receipt, or the button that attaches one. `fixed`: none can be attached any more. */
export function receiptPane({ T, allowed }: UxContext, modal: Modal, expense: Expense | undefined, { fixed = false } = {}): Markup {
  const attach = allowed('expenses.manage') && !fixed
  if (hasReceipt(modal, expense)) {
    return pane(T, attach && modal.type !== 'wf-expense' && B('wf-receipt-attach', T('Replace'), { class: 'small' }))
  }
  return original(
    T('Original document preview'),
    attach
      ? // Phones may save photos in a form of their own, which the file window then doesn't list.
        [
          B('wf-receipt-attach', T('Attach a photo or PDF to see it here.'), { icon: 'photo' }),
          html`<small>${T('Use a PDF, PNG, JPEG or WebP receipt.')}</small>`,
        ]
      : T('No receipt attached.'),
  )
}

/** A PDF never travels whole to the page, only the picture of the page that is looked at. */
function receiptOf({ call }: UxContext, { attachmentName, attachmentIsPdf, id }: Modal, expense: Expense | undefined): PageSource {
  const pending = typeof attachmentName === 'string'
  const from = pending || id === undefined ? null : id
  const isPdf = pending ? attachmentIsPdf === true : expense?.attachment?.type === 'application/pdf'
  return {
    key: `receipt:${pending ? attachmentName : id}`,
    load: page => (isPdf ? call('receipt-page-image', { id: from, page }) : call('receipt-content', from)),
  }
}

/** The expense's dialog was drawn. */
export function showReceipt(ux: UxContext, modal: Modal) {
  const form = modal.type !== 'wf-expense'
  if (form && !modal['begun']) {
    // Another form may have been left with its receipt chosen: that one isn't for this expense.
    modal['begun'] = true
    ux.call('receipt-pending-clear').catch(() => {})
  }
  const expense = modal.type === 'wf-expense-copy' ? undefined : ux.D().expenses.find(({ id }) => id === modal.id)
  if (hasReceipt(modal, expense)) showOriginal(ux, modal, receiptOf(ux, modal, expense))
}

/** The expense's dialog closes. What was chosen and not saved is given up with it. */
export function forgetReceipt(ux: UxContext, modal: Modal) {
  release()
  if (modal.type !== 'wf-expense') ux.call('receipt-pending-clear').catch(() => {})
}

// ---- Turning pages

/** Changes what is seen of the original. Nothing else of the dialog is drawn again, so what is typed stays. */
function look(ux: UxContext, change: Record<string, number>) {
  const { modal } = ux
  if (!modal || !source) return
  Object.assign(modal, change)
  showOriginal(ux, modal, source)
}

export const actions = {
  'ev-page': { atOnce: true, steps: true, do: (ux, page) => look(ux, { previewPage: Number(page) }) },
  'ev-zoom': { atOnce: true, steps: true, do: (ux, zoom) => look(ux, { previewZoom: Math.min(300, Math.max(50, Number(zoom))) }) },
  'ev-preview-retry': {
    atOnce: true,
    do(ux) {
      release()
      look(ux, {})
    },
  },
} satisfies Actions
