// How customer documents look. The form tries each choice on an example invoice.
import { actions as buttons, B, field, grid, notice, select, submit } from '../../shared/builders.ts'
import { html, type Markup } from '../../shared/markup.ts'
import type { Actions, Dialogs, Field, Forms, UxContext } from '../context.ts'
import { fillIn } from '../common/numbers.ts'
import { showDocument } from '../common/paint.ts'
import { confirm } from '../shell/system-messages.ts'

const SIZES = [100, 170, 240]

function documentStyle({ T, D }: UxContext): Markup {
  const { company, preferences } = D()
  const { documentStyle = 'classic', logoPosition = 'left', logoWidth = 130, color, documentDensity = 'comfortable' } = company
  return html`<form data-form="x6-document-style">
    <input type="hidden" name="documentLanguage" value="en">
    <div class="beside">
      <div class="few">
        ${notice([T('Document language'), ': ', html`<b>${T('English')}</b>`, ' · ', T('Independent of menu language')])}
        ${grid(
          select(
            T('Template'),
            'documentStyle',
            [
              ['classic', T('Classic')],
              ['clean', T('Clean')],
              ['bold', T('Bold')],
            ],
            documentStyle,
          ),
          select(
            T('Document density'),
            'documentDensity',
            [
              ['comfortable', T('Comfortable')],
              ['compact', T('Compact')],
            ],
            documentDensity,
          ),
          select(
            T('Logo position'),
            'logoPosition',
            [
              ['left', T('Left')],
              ['centre', T('Centre')],
              ['right', T('Right')],
            ],
            logoPosition,
          ),
          select(
            T('Logo size'),
            'logoPreset',
            [
              [100, T('Small')],
              [170, T('Medium')],
              [240, T('Large')],
              ['custom', T('Custom')],
            ],
            SIZES.includes(logoWidth) ? logoWidth : 'custom',
          ),
          field(T('Logo width · 60–320 px'), 'logoWidth', { type: 'number', value: logoWidth, min: 60, max: 320, step: 1, required: true }),
          field(T('Accent colour'), 'color', { type: 'color', value: color }),
        )}
      </div>
      <iframe class="preview" id="stylePreview" title="${T('Document preview')}" sandbox></iframe>
    </div>
    ${buttons(
      submit(T('Save for future documents')),
      B('x6-style-preview', T('Preview')),
      B('x6-style-reset', T('Reset appearance')),
      preferences.previousDocumentStyle && B('x6-style-undo', T('Restore previous')),
    )}
  </form>`
}

let newest: symbol | undefined

/** Shows the example invoice as the form has it now. An answer that comes after a newer request is dropped. */
async function showExample({ call }: UxContext): Promise<void> {
  const form = document.querySelector<HTMLFormElement>(`[data-form="x6-document-style"]`)
  if (!form) return
  const request = Symbol('request')
  newest = request
  const example = await call('document-style-preview', Object.fromEntries(new FormData(form)))
  if (newest === request && form.isConnected) showDocument(form.querySelector('#stylePreview'), example)
}

/** A size fills in its width; a typed width is a size of its own. */
function tryStyle(ux: UxContext, { name, value, form }: Field) {
  const [size, width] = ['logoPreset', 'logoWidth'].map(other => form?.elements.namedItem(other)) as HTMLInputElement[]
  if (name === 'logoPreset' && value !== 'custom' && width) fillIn(width, value)
  if (name === 'logoWidth' && size) size.value = 'custom'
  // While a width is half typed there is nothing to show; the button tells what is wrong.
  if (form?.matches(':valid')) showExample(ux).catch(() => {})
}

const resets =
  (undo: boolean) =>
  async ({ T, mutate, open }: UxContext) => {
    if (!(await confirm(T('Change document appearance only? Invoices and business records are preserved.')))) return
    await mutate('document-style-reset', { confirm: true, undo })
    open({ type: 'x6-document-settings' })
  }

export const actions = {
  'x6-document-settings': { atOnce: true, do: ux => ux.open({ type: 'x6-document-settings' }) },
  'x6-style-preview': showExample,
  'x6-style-reset': resets(false),
  'x6-style-undo': resets(true),
} satisfies Actions

export const dialogs = {
  'x6-document-settings': {
    title: 'Document appearance',
    width: 'wide',
    draw: documentStyle,
    // What is wrong with it, the button tells.
    drawn: ux => showExample(ux).catch(() => {}),
  },
} satisfies Dialogs

export const forms = {
  'x6-document-style': {
    async send({ mutate, close }, values) {
      await mutate('document-style', values)
      close()
    },
    draft: false,
    change: tryStyle,
  },
} satisfies Forms
