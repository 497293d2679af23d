import type { Rows } from './row.ts'

/** The terms and the privacy notice, and accepting them. */
export default {
  'Read the current terms and explicitly accept.': {
    ru: 'Прочитайте текущие условия и подтвердите согласие с ними.',
    uk: 'Прочитайте поточні умови та підтвердьте згоду з ними.',
    pl: 'Przeczytaj aktualne warunki i potwierdź, że je akceptujesz.',
    de: 'Lesen Sie die aktuellen Bedingungen und stimmen Sie ihnen ausdrücklich zu.',
    cy: 'Darllenwch y telerau presennol a chadarnhewch eich bod yn eu derbyn.',
  },
} as const satisfies Rows
