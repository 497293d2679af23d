import { type Content, html, source } from '../shared/markup.ts'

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
</style>`

export const reportPage = (title: string, content: Content): string =>
  source(html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
<title>${title}</title>
${style}
</head>
<body>
<h1>${title}</h1>
${content}
</body>
</html>`)
