import type { Rows } from './row.ts'

/** What a drawn chart says besides its figures. */
export default {
  'No recorded values for this period.': {
    ru: 'За этот период ничего не записано.',
    uk: 'За цей період нічого не записано.',
    pl: 'Brak danych za ten okres.',
    de: 'Für diesen Zeitraum ist nichts erfasst.',
    cy: 'Dim gwerthoedd wedi’u cofnodi ar gyfer y cyfnod hwn.',
  },
  Columns: { ru: 'Столбцы', uk: 'Стовпці', pl: 'Kolumny', de: 'Säulen', cy: 'Colofnau' },
  Line: { ru: 'Линия', uk: 'Лінія', pl: 'Linia', de: 'Linie', cy: 'Llinell' },
  'Exact values': { ru: 'Точные значения', uk: 'Точні значення', pl: 'Dokładne wartości', de: 'Genaue Werte', cy: 'Union werthoedd' },
  'Invalid chart values.': {
    ru: 'Эти значения нельзя показать на графике.',
    uk: 'Ці значення не можна показати на графіку.',
    pl: 'Tych wartości nie można pokazać na wykresie.',
    de: 'Diese Werte lassen sich nicht als Diagramm zeigen.',
    cy: 'Ni ellir dangos y gwerthoedd hyn mewn siart.',
  },
} as const satisfies Rows
