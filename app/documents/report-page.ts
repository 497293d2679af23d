import { pounds } from '../shared/builders.ts'
import { type Content, html } from '../shared/markup.ts'
import type { Pence } from '../shared/records.ts'
import { wholePage } from './whole-page.ts'

// A sheet for the business itself: figures and what is to be said of them. English and quiet, for paper and for the accountant.

const style = html`<style>
  @page { size: A4; margin: 18mm 16mm; }
  body { margin: 0; color: #193047; font: 10.5pt/1.45 Arial, sans-serif; overflow-wrap: anywhere; print-color-adjust: exact; }
  h1 { margin: 0 0 4pt; font-size: 15pt; line-height: 1.25; }
  h2 { margin: 0 0 8pt; font-size: 11.5pt; font-weight: normal; }
  p { margin: 0 0 8pt; color: #587086; font-size: 9pt; white-space: pre-line; }
  table { width: 100%; margin: 14pt 0; border-collapse: collapse; }
  tr { break-inside: avoid; }
  th, td { padding: 5.5pt 0; border-bottom: 1px solid #dce5ef; font-weight: normal; text-align: left; vertical-align: top; }
  td { text-align: right; white-space: nowrap; font-variant-numeric: tabular-nums; }
  .end > * { border-color: #193047; }
  .main > * { font-weight: bold; }
  .chart > svg { display: block; width: 100%; margin: 14pt 0; }
  /* The values of a chart stand in the table below it. */
  details { display: none; }
  dl, dd { margin: 0; }
  dl > div { display: flex; justify-content: space-between; margin-top: 6pt; }
  .portions { height: 6pt; background: #edf1f6; }
  .portions > i { display: block; height: 100%; }
  .share { width: 40%; padding-left: 12pt; vertical-align: middle; }
  .plain > * > * > * { text-align: left; }
  .date { white-space: nowrap; }
  footer { color: #587086; font-size: 9pt; }
</style>`

/** An amount on such a sheet. */
export const money = (pence: Pence) => `£${pounds(pence)}`

/** `heading`: where the page's own name says less than somebody wants to read above it. */
export const reportPage = (title: string, content: Content, heading = title): string =>
  wholePage(title, style, html`<body><h1>${heading}</h1>${content}</body>`)
