import { html } from '../shared/markup.ts'

// How customer documents look. Issued ones are printed with it for as long as the records are kept: a change here must not move
// what already stands on them.

export const style = html`<style>
  @page { size: A4; margin: 16mm; }
  * { box-sizing: border-box; }
  html { background: #fff; }
  body { margin: 0; color: #193047; font: 12px/1.5 Arial, sans-serif; overflow-wrap: anywhere; print-color-adjust: exact; }
  @media screen { body { padding: 16px; } }
  h1 { margin: 0 0 6px; color: var(--accent); font-size: 30px; line-height: 1.2; }
  h2 { margin: 0 0 8px; font-size: 19px; line-height: 1.15; }
  p { margin: 0 0 6px; white-space: pre-wrap; orphans: 3; widows: 3; }
  p:last-child { margin-bottom: 0; }
  a { color: inherit; text-decoration: none; }
  .logo { max-width: 100%; max-height: 200px; margin-bottom: 10px; object-fit: contain; object-position: left; }
  [data-position] { display: block; }
  [data-position=centre] { margin-inline: auto; object-position: center; }
  [data-position=right] { margin-left: auto; object-position: right; }
  .band { display: flex; justify-content: space-between; gap: 30px; padding-bottom: 20px; border-bottom: 3px solid var(--accent); }
  .band > div { max-width: 55%; }
  /* In a column as narrow as the logo there would be nothing to move it in. */
  .band > div:has([data-position=centre], [data-position=right]) { width: 55%; }
  .row { display: flex; flex-wrap: wrap; gap: 6px 18px; }
  .row p { margin: 0; }
  .row + .row { margin-top: 6px; }
  .whole { display: inline-block; }
  .number { font-weight: bold; }
  .marker { color: #a36513; font-size: 16px; font-weight: bold; }
  .parties { display: flex; align-items: baseline; justify-content: space-between; gap: 30px; margin: 25px 0; }
  .parties > div { width: 48%; }
  .label { margin-bottom: 8px; color: #587086; font-size: 11px; font-weight: bold; line-height: 1.2; text-transform: uppercase; }
  table { width: 100%; border-collapse: collapse; }
  thead, tr { break-inside: avoid; }
  th { padding: 10px 8px; background: #edf2fa; text-align: left; white-space: nowrap; }
  td { padding: 11px 8px; border-bottom: 1px solid #dce5ef; vertical-align: top; white-space: pre-wrap; }
  td.end, td.date { white-space: nowrap; }
  .end { text-align: right; }
  /* A break between the table and what follows it isn't always avoided, one inside a part of the table is. */
  .last { break-inside: avoid; }
  .last tr + tr td { padding: 0; border: 0; white-space: normal; }
  .totals { contain: inline-size; width: 50%; margin: 20px 0 0 auto; }
  .totals p { display: flex; justify-content: space-between; gap: 12px; padding-inline: 10px; }
  /* As far from the edge as the amounts in the table. */
  .totals span:last-child { margin-right: -2px; white-space: nowrap; }
  .totals .balance { font-weight: bold; }
  .totals .total { padding: 10px; background: #edf2fa; font-size: 18px; font-weight: bold; line-height: 1.2; }
  .section { margin-top: 25px; padding-top: 16px; border-top: 1px solid #dce5ef; }
  .payment { break-inside: avoid; }
  /* Short terms stand beside the payment details, long ones fill both columns. */
  .columns:has(p + p) { columns: 2; column-gap: 20px; }
  .columns p:first-child { break-inside: avoid; }
  footer { margin-top: 30px; color: #587086; font-size: 10px; line-height: 1.2; break-before: avoid; }
  figure { margin: 12pt 0; break-inside: avoid; }
  figure img { display: block; max-width: 100%; max-height: 60mm; margin-top: 4pt; }

  [data-template=clean] .band { border-bottom-width: 1px; }
  [data-template=clean] th { border-bottom: 2px solid var(--accent); background: #fff; }
  [data-template=clean] h1 { font-size: 26px; }
  [data-template=bold] .band { padding-top: 18px; border-top: 8px solid var(--accent); }
  [data-template=bold] th { background: var(--accent); color: #fff; }
  [data-density=compact] { font-size: 11px; }
  [data-density=compact] .parties { margin-block: 16px; }
  [data-density=compact] td { padding-block: 7px; }
</style>`
