import { html, type Markup, source } from '../shared/markup.ts'

/** A page for paper, as a file of its own. It loads nothing: pictures stand in it. */
export const wholePage = (title: string, style: Markup, body: Markup): string =>
  source(html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:">
<title>${title}</title>
${style}
</head>
${body}
</html>`)
