// How to reach the maker, at the end of every page.
import { B } from '../../shared/builders.ts'
import type { Language } from '../../shared/languages.ts'
import { html, type Markup } from '../../shared/markup.ts'
import { supportAddress, website } from '../../shared/product.ts'
import { translator } from '../common/translator.ts'

export const details = { website, websiteLabel: new URL(website).host, email: supportAddress, emailActive: true } as const

export function render({ lang = 'en', offline = false }: { lang?: Language; offline?: boolean } = {}): Markup {
  const T = translator(() => lang)
  const site = T('Open ZRN Pane website')
  const title = offline ? T('Switch off Offline mode to open the website.') : site
  const sign = (text: string) => html`<span aria-hidden="true">${text}</span> `
  return html`<aside class="product-contacts row" aria-label="${T('ZRN Pane contacts')}">
    ${B('x-product-site', [sign('↗'), details.websiteLabel], { class: 'link', 'aria-label': `${details.websiteLabel} · ${site}`, title, disabled: offline })}
    ${B('x-support', [sign('✉'), details.email], { class: 'link', 'aria-label': details.email, title: details.email })}
  </aside>`
}
