// The terms: a reminder until they are accepted, their text, and the acceptance.
import { actions as buttons, B, check, fold, folds, notice as box, submit } from '../../shared/builders.ts'
import { html, nothing } from '../../shared/markup.ts'
import type { LegalBundle } from '../../shared/state.ts'
import type { Actions, Dialogs, Forms, Modal, UxContext } from '../context.ts'

const isLive = ({ state }: UxContext) => state.releaseEnvironment === 'live'

export const notice = (ux: UxContext) =>
  ux.state.legal.accepted
    ? nothing
    : box(
        ux.T(
          isLive(ux)
            ? 'Review the current terms before editing. Reading and exports remain available.'
            : 'This is a private pilot. Review terms before editing. Reading and exports remain available.',
        ),
        { warm: true, buttons: B('x5-legal', ux.T(isLive(ux) ? 'Review terms' : 'Review documents'), { class: 'small' }) },
      )

export const actions = {
  async 'x5-legal'(ux) {
    const scope = ux.currentAccessScope()
    const bundle = await ux.call('legal-texts')
    if (ux.currentAccessScope() === scope) ux.open({ type: 'x5-legal', bundle }, { over: true })
  },
} satisfies Actions

/** The texts as they were when they were opened: what was read is what is accepted. */
const bundleOf = (modal: Modal) => modal['bundle'] as LegalBundle

function legalTexts(ux: UxContext, modal: Modal) {
  const { T, allowed } = ux
  const { version, documents } = bundleOf(modal)
  const texts = html`
    <p class="muted">${isLive(ux) ? `${T('Terms version')}: ${version}` : `${version} · Draft for solicitor/compliance review`}</p>
    ${folds(documents.map(({ file, text }) => fold(text.split('\n', 1), html`<p class="plain-text">${text}</p>`, { value: file })))}
    <p>${T('Acceptance is not consent to marketing, tracking or mailbox access. Only a permitted administrator can record acceptance.')}</p>`
  if (!allowed('settings.manage')) return texts
  const agree = isLive(ux) ? 'I have read and accept these terms' : 'I reviewed and accept the private pilot documents'
  return html`<form data-form="x5-legal">
    ${texts}${check(T(agree), 'agree', { required: true })}${buttons(submit(T('Record acceptance')))}
  </form>`
}

export const dialogs = {
  'x5-legal': { title: ux => ux.T(isLive(ux) ? 'Product terms' : 'Private pilot documents'), draw: legalTexts },
} satisfies Dialogs

export const forms = {
  'x5-legal': {
    draft: false,
    async send(ux, { agree }) {
      if (!ux.modal) return
      const { version, hash } = bundleOf(ux.modal)
      ux.receive(await ux.call('legal-accept', { version, hash, confirm: agree !== undefined }))
      ux.close()
      // The form that was refused for want of it can be sent now.
      const refusal = document.querySelector('[data-legal-required]')
      const form = refusal?.closest('form')
      refusal?.remove()
      if (document.activeElement === document.body) form?.querySelector<HTMLElement>('[type="submit"]')?.focus()
    },
  },
} satisfies Forms
