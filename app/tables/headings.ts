/** The words of a heading: `*POAddressLine1` is "po address line 1", "E-mail 1 - Value" is "e mail 1 value", "Forename(s)" is "forenames". */
export const headingWords = (heading: string): string =>
  heading
    .normalize('NFKC')
    .replaceAll(/\(s\)/gi, 's')
    .replaceAll(/([a-z\d])([A-Z])/g, '$1 $2')
    .replaceAll(/([A-Z]+)([A-Z][a-z])/g, '$1 $2')
    .replaceAll(/([A-Za-z])(\d)/g, '$1 $2')
    .toLowerCase()
    .replaceAll(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()

/** What a cell says by itself: a yes below "Is supplier" says "supplier". */
export const saidBy = (heading: string, cell: string): string =>
  /^(?:yes|y|true|x)$/i.test(cell.trim()) ? headingWords(heading).replace(/^is /, '') : cell.trim()
