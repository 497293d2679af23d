// Draws recorded figures, on the page as in a printed report. Colours come from the theme; on paper, where there is none, from here.
import { fold, sums } from './builders.ts'
import type { Language } from './languages.ts'
import { type Content, html, type Markup } from './markup.ts'
import { refusal } from './refusal.ts'
import type { Permission } from './rights.ts'
import type { Text, Translate } from './texts/index.ts'

export type Unit = 'GBP' | 'hours'

export interface ChartData {
  title: string
  /** Without one the values are pence. */
  unit?: Unit
  rows: readonly { label: string; value: number }[]
  note: string
  /** The texts that the note is made of, where it is made of several. */
  notes?: readonly string[]
}

/** Every chart of recorded figures, in the order in which they are offered. */
export const CHARTS = ['monthly-profit', 'revenue', 'received', 'expenses', 'hours', 'worker', 'vat', 'profit', 'tax', 'forecast'] as const
export type Chart = (typeof CHARTS)[number]

/** What a chart takes beside the right to see reports. A sole trader's tax also tells of their other income. */
export const CHART_RIGHTS: { readonly [C in Chart]?: Permission } = {
  hours: 'workers.view',
  worker: 'workers.view',
  tax: 'tax.view',
  forecast: 'tax.view',
}

const LOCALES: Readonly<Record<Language, string>> = { en: 'en-GB', ru: 'ru-RU', uk: 'uk-UA', pl: 'pl-PL', de: 'de-DE', cy: 'cy-GB' }
const HOUR: Readonly<Record<Language, string>> = { en: 'h', ru: 'ч', uk: 'год', pl: 'godz.', de: 'Std.', cy: 'awr' }

const formats = new Map<string, Intl.NumberFormat>()

function numberFormat(locale: Language, most: number) {
  const key = `${locale} ${most}`
  const known = formats.get(key) ?? new Intl.NumberFormat(LOCALES[locale], { minimumFractionDigits: 2, maximumFractionDigits: most })
  formats.set(key, known)
  return known
}

/** Pence as pounds, written as on every other screen and paper; or hours, in a language's own digits. */
export function format(value: number, unit: Unit = 'GBP', locale: string = 'en'): string {
  const language = Object.hasOwn(LOCALES, locale) ? (locale as Language) : 'en'
  if (unit === 'hours') return `${numberFormat(language, 3).format(value)} ${HOUR[language]}`
  return `${value < 0 ? '-' : ''}£${numberFormat('en', 2).format(Math.abs(value) / 100)}`
}

const profit = 'var(--chart-profit, #754ca1)'
const staff = 'var(--chart-staff, #00736f)'
const tax = 'var(--chart-tax, #4d5685)'
const COLORS: Readonly<Record<string, string>> = {
  revenue: 'var(--chart-revenue, #28609e)',
  received: 'var(--chart-received, #18724c)',
  expenses: 'var(--chart-expenses, #a05112)',
  profit,
  'monthly-profit': profit,
  contribution: profit,
  worker: staff,
  hours: staff,
  vat: tax,
  tax,
  forecast: tax,
}

export const colors = (metric: string) => ({
  positive: Object.hasOwn(COLORS, metric) ? (COLORS[metric] as string) : 'var(--blue, #655be6)',
  negative: 'var(--danger, #a13048)',
})

interface ChartOptions {
  locale?: string
  translate?: Translate
  /** What the values are, which decides their colour. */
  metric?: string
}

/** A chart's rows as they are drawn. */
interface Plot {
  rows: readonly { label: string; value: number; text: string; color: string }[]
  line: string
  show: (value: number) => string
  unit: Unit
}

export function render({ title, rows, unit = 'GBP' }: ChartData, layout: string = 'bars', options: ChartOptions = {}): Markup {
  const { locale = 'en', translate: T = (text: string) => text, metric = '' } = options
  if (rows.length === 0) return html`<p>${T('No recorded values for this period.')}</p>`
  if (!rows.every(({ value }) => Number.isFinite(value))) throw refusal('Invalid chart values.')

  const { positive, negative } = colors(metric)
  const show = (value: number) => format(value, unit, locale)
  const drawn = rows.map(({ label, value }) => ({ label, value, text: show(value), color: value < 0 ? negative : positive }))
  if (layout !== 'columns' && layout !== 'line') return bars(drawn)

  const kind: Text = layout === 'line' ? 'Line' : 'Columns'
  const plot = { rows: drawn, line: positive, show, unit }
  const values = sums(
    drawn.map(({ label, text }) => [label, text]),
    { many: true },
  )
  return html`<div class="chart"><svg viewBox="0 0 ${WIDTH} ${HEIGHT}" role="img" aria-label="${title} · ${T(kind)}"><title>${title}</title>${drawing(plot, layout)}</svg></div>${fold(T('Exact values'), values)}`
}

function bars(rows: Plot['rows']): Markup {
  const scale = Math.max(1, ...rows.map(({ value }) => Math.abs(value)))
  return html`<div>${rows.map(
    ({ label, value, text, color }) =>
      html`${sums([[label, text]])}<div class="portions"><i${value < 0 && html` class="negative"`} title="${label}" style="width: ${(Math.abs(value) / scale) * 100}%; background: ${color}"></i></div>`,
  )}</div>`
}

// ---- Columns and lines

const WIDTH = 920
const HEIGHT = 300
const RIGHT = WIDTH - 40
const TOP = 20
const BOTTOM = HEIGHT - 46

const ink = 'var(--muted, #53637b)'
/** Tenths are finer than any screen. */
const at = (place: number) => Math.round(place * 10) / 10

function drawing({ rows, line, show, unit }: Plot, layout: 'columns' | 'line'): Content {
  const values = rows.map(({ value }) => value)
  const highest = Math.max(unit === 'hours' ? 1 : 100, ...values)
  const lowest = Math.min(0, ...values)
  const left = Math.max(100, 9 * Math.max(show(highest).length, show(lowest).length) + 18)
  const slot = (RIGHT - left) / rows.length
  const x = (row: number) => left + (row + 0.5) * slot
  const y = (value: number) => BOTTOM - ((value - lowest) / (highest - lowest)) * (BOTTOM - TOP)
  const base = y(0)

  const steps = new Set([0, 1, 2, 3, 4].map(step => highest + ((lowest - highest) * step) / 4)).add(0)
  const scale = [...steps]
    // Its label would run into that of zero.
    .filter(value => value === 0 || Math.abs(y(value) - base) > 17)
    .map(value => {
      const height = at(y(value))
      const stroke = value === 0 ? [ink, 1.5] : ['var(--line, #d9e0ea)', 1]
      return html`<line x1="${left}" x2="${RIGHT}" y1="${height}" y2="${height}" stroke="${stroke[0]}" stroke-width="${stroke[1]}"/><text x="${left - 10}" y="${height}" dy="5" text-anchor="end" font-size="14" fill="${ink}">${show(value)}</text>`
    })

  const names = axis(
    rows.map(({ label }) => label),
    slot,
  ).map(row => {
    const { label } = rows[row] as Plot['rows'][number]
    const room = Math.min(18, Math.floor((2 * Math.min(x(row), 916 - x(row))) / 10))
    const name = label.length > room ? html`<title>${label}</title>${label.slice(0, room - 1)}…` : label
    return html`<text x="${at(x(row))}" y="281" text-anchor="middle" font-size="14" fill="${ink}">${name}</text>`
  })

  const marks = rows.map(({ label, value, text, color }, row) => {
    const title = html`<title>${label}: ${text}</title>`
    if (layout === 'line')
      return html`<circle cx="${at(x(row))}" cy="${at(y(value))}" r="${Math.min(4, 0.3 * slot)}" fill="${color}">${title}</circle>`
    const width = Math.min(44, 0.65 * slot)
    const height = value === 0 ? 0 : Math.max(1, Math.abs(y(value) - base))
    const top = value > 0 ? base - height : base
    return html`<rect x="${at(x(row) - width / 2)}" y="${at(top)}" width="${at(width)}" height="${at(height)}" rx="3" fill="${color}">${title}</rect>`
  })
  const points = rows.map(({ value }, row) => `${at(x(row))},${at(y(value))}`).join(' ')
  return [scale, names, layout === 'line' && html`<polyline points="${points}" fill="none" stroke="${line}" stroke-width="3"/>`, marks]
}

/** The rows whose names fit below the axis. The last one always does. */
function axis(labels: readonly string[], slot: number): number[] {
  const months = labels.every(label => /^\d{4}-\d{2}$/.test(label))
  const room = months ? 64 : Math.min(180, 12 + 10 * Math.max(...labels.map(label => label.length)))
  const stride = (months && [1, 2, 3, 6, 12].find(step => step * slot >= room)) || Math.ceil(room / slot)
  const last = labels.length - 1
  return [...labels.keys()].filter(row => row === last || (row % stride === 0 && (last - row) * slot >= room))
}
