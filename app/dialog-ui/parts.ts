import { icon } from '../shared/builders.ts'
import { shortDate } from '../shared/dates.ts'
import { type Entry, isKind, type Place } from '../shared/dialog.ts'
import type { Icon } from '../shared/icons.ts'
import type { Language } from '../shared/languages.ts'
import { attributes, html, type Markup } from '../shared/markup.ts'
import type { Order } from './order.ts'
import { T, type Text } from './texts.ts'

// What the file chooser is drawn from.

const PLACES: Readonly<Record<Place['kind'], readonly [sign: Icon, label?: Text]>> = {
  home: ['dashboard', 'Home folder'],
  desktop: ['desktop', 'Desktop'],
  documents: ['documents', 'Documents @folder'],
  downloads: ['download', 'Downloads'],
  computer: ['computer', 'This computer'],
  drive: ['drive'],
  last: ['history'],
  folder: ['folder'],
}

const placeName = ({ kind, name }: Place): string => {
  const [, label] = PLACES[kind]
  return label ? T(label) : name
}

export const placeList = (places: readonly Place[], here: string): Markup =>
  html`${places.map(place => {
    const title = place.kind === 'last' ? T('Last used: {path}', { path: place.path }) : place.path
    const marks = attributes({ 'data-path': place.path, title, 'aria-current': place.path === here && 'true' })
    return html`<button type="button" class="nav"${marks}>${icon(PLACES[place.kind][0])}<span>${placeName(place)}</span></button>`
  })}`

export const way = (trail: readonly Place[]): Markup =>
  html`${trail.map((place, i) => {
    const marks = attributes({ 'data-path': place.path, 'aria-current': i === trail.length - 1 && 'page' })
    return html`${i > 0 && icon('next')}<button type="button" class="btn small plain"${marks}>${placeName(place)}</button>`
  })}`

export const headings = ({ by, down }: Order): Markup =>
  html`${(
    [
      ['name', 'Name @file'],
      ['time', 'Changed @file'],
      ['size', 'Size'],
    ] as const
  ).map(
    ([column, label]) =>
      html`<button type="button" data-column="${column}" aria-pressed="${String(by === column)}">${T(label)}${by === column && icon(down ? 'down' : 'up')}</button>`,
  )}`

const two = (number: number) => String(number).padStart(2, '0')

const when = (time: number) => {
  const at = new Date(time)
  const day = `${at.getFullYear()}-${two(at.getMonth() + 1)}-${two(at.getDate())}`
  return `${shortDate(document.documentElement.lang as Language, day)}, ${two(at.getHours())}:${two(at.getMinutes())}`
}

const UNITS = ['kilobyte', 'megabyte', 'gigabyte', 'terabyte'] as const

function howMuch(bytes: number): string {
  const step = Math.max(1, Math.min(UNITS.length, Math.floor(Math.log10(Math.max(bytes, 1)) / 3)))
  const value = bytes / 1000 ** step
  const rounded = step === 1 ? Math.ceil(value) : value
  const unit = UNITS[step - 1] as string
  const { lang } = document.documentElement
  return new Intl.NumberFormat([lang, 'en-GB'], { style: 'unit', unit, maximumFractionDigits: rounded < 10 ? 1 : 0 }).format(rounded)
}

const PICTURES = ['png', 'jpg', 'jpeg', 'webp', 'gif', 'svg', 'heic', 'tif', 'tiff', 'bmp']
const TEXTS = ['pdf', 'txt', 'doc', 'docx', 'odt', 'rtf', 'csv', 'xls', 'xlsx', 'ods', 'html']

const sign = ({ name, folder }: Entry): Icon =>
  folder ? 'folder' : isKind(name, PICTURES) ? 'photo' : isKind(name, TEXTS) ? 'documents' : 'file'

/** A name longer than this keeps its end in sight: there stand the number and the ending. */
const LONG = 28

export function row(entry: Entry): Markup {
  const { name, folder, time, size } = entry
  // Never between the halves of an emoji.
  const [, start = name, end] = (name.length > LONG && /^(.*?)(.{14})$/su.exec(name)) || []
  return html`<span class="name" title="${name}">${icon(sign(entry))}<span>${start}</span>${end}</span>
    <small>${when(time)}</small><small>${!folder && howMuch(size)}</small>`
}

export const spoken = ({ name, folder, time, size }: Entry): string => [name, when(time), folder ? T('Folder') : howMuch(size)].join(', ')
