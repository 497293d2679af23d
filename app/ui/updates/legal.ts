// The terms: a reminder until they are accepted, their text, and the acceptance.
import { actions, B, check, fold, folds, notice, submit } from '../../shared/builders.ts'
import { html, nothing } from '../../shared/markup.ts'
import type { LegalBundle } from '../../shared/state.ts'
import type { Modal, ScreenModule, UxContext } from '../context.ts'

const OPEN = 'x5-legal'

const isLive = ({ state }: UxContext) => state.releaseEnvironment === 'live'

export const legal = {
  notice: (ux: UxContext) =>
    ux.state.legal.accepted
      ? nothing
      : notice(
          ux.T(
            isLive(ux)
              ? 'Review the current terms before editing. Reading and exports remain available.'
              : 'This is a private pilot. Review terms before editing. Reading and exports remain available.',
          ),
          { warm: true, buttons: B(OPEN, ux.T(isLive(ux) ? 'Review terms' : 'Review documents'), { class: 'small' }) },
        ),

  async action(name, _id, ux) {
    if (name !== OPEN) return false
    const scope = ux.currentAccessScope()
    const bundle = await ux.call('legal-texts')
    if (ux.currentAccessScope() === scope) ux.open({ type: OPEN, bundle })
    return true
  },

  modal(ux, modal) {
    if (modal.type !== OPEN) return null
    const { T, allowed } = ux
    const { version, documents } = bundleOf(modal)
    const texts = html`
      <p class="muted">${isLive(ux) ? `${T('Terms version')}: ${version}` : `${version} · Draft for solicitor/compliance review`}</p>
      ${folds(documents.map(({ file, text }) => fold(text.split('\n', 1), html`<p class="plain-text">${text}</p>`, { value: file })))}
      <p>${T('Acceptance is not consent to marketing, tracking or mailbox access. Only a permitted administrator can record acceptance.')}</p>`
    if (!allowed('settings.manage')) return texts
    const agree = isLive(ux) ? 'I have read and accept these terms' : 'I reviewed and accept the private pilot documents'
    return html`<form data-form="${OPEN}">
      ${texts}${check(T(agree), 'agree', { required: true })}${actions(submit(T('Record acceptance')))}
    </form>`
  },

  async submit(name, { agree }, ux, modal) {
    if (name !== OPEN || !modal) return false
    const { version, hash } = bundleOf(modal)
    ux.receive(await ux.call('legal-accept', { version, hash, confirm: agree !== undefined }))
    // The form that was refused for want of it can be sent now.
    document.querySelector('[data-legal-required]')?.remove()
    ux.close()
    return true
  },
} satisfies ScreenModule

/** The texts as they were when they were opened: what was read is what is accepted. */
const bundleOf = (modal: Modal) => modal['bundle'] as LegalBundle
