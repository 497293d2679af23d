import assert from 'node:assert/strict'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { type Language, languages } from '../languages.ts'
import type { Row, Rows } from './row.ts'
import { shown } from './shown.ts'
import { rows } from './translator.ts'

const foreign = languages.filter(language => language !== 'en')

const faults = (check: (text: string, english: string, language: keyof Row) => unknown) =>
  Object.entries<Row>(rows).flatMap(([english, row]) =>
    foreign.filter(language => check(row[language], english, language)).map(language => `${language}: ${english} → ${row[language]}`),
  )

test('each text has its row in one file, and each file is in the table', async () => {
  const keys: string[] = []
  for (const folder of ['texts', 'messages']) {
    for (const file of readdirSync(join(import.meta.dirname, '..', folder)).filter(name => /^[\w-]+\.ts$/.test(name))) {
      const { default: own } = (await import(`../${folder}/${file}`)) as { default?: Rows }
      keys.push(...Object.keys(own ?? {}))
    }
  }
  assert.deepEqual(
    keys.filter((key, i) => keys.indexOf(key) !== i),
    [],
    'texts with two rows',
  )
  assert.deepEqual(keys.toSorted(), Object.keys(rows).toSorted())
})

/** What a translation must have in common with the English. 10,000 and 10.000 and 10 000 are one number. */
const facts = (text: string) =>
  JSON.stringify([
    text.match(/\{\w+\}/g)?.toSorted(),
    text
      .replace(/(?<=\d)[.,\u00a0](?=\d)/g, '')
      .match(/\d+/g)
      ?.toSorted(),
    text.match(/^\s*/)?.[0],
  ])

/** The sign that ends the text; the full stop of an abbreviation is none. */
const lastSign = (text: string) => text.match(/(?<!MwSt|Tg|dn|godz|дн|шт)[.?!:…]?\s*$/)?.[0].trim()

test('a translation keeps placeholders, numbers, outer blanks and the last sign', () => {
  assert.deepEqual(
    faults((text, english) => facts(text) !== facts(shown(english)) || lastSign(text) !== lastSign(english)),
    [],
  )
})

const letters: Readonly<Record<Language, RegExp>> = {
  en: /^[a-z]+$/i,
  ru: /^([а-яё]+|[a-z]{2,}|[bdf-hj-nq-wz])$/i,
  uk: /^([абвгґдеєжзиіїйклмнопрстуфхцчшщьюя]+|[a-z]{2,}|[bdf-hj-nq-wz])$/i,
  pl: /^[a-ząćęłńóśźż]+$/i,
  de: /^[a-zäöüß]+$/i,
  cy: /^[a-zâêîôûŵŷáéíóúẃýàèìòùẁỳäëïöüẅÿ]+$/i,
}

const strangeWord = (text: string, language: Language) =>
  text
    .replace(/\{\w+\}|n\/a/g, '')
    .split(/[^\p{L}\p{M}]+/u)
    .some(word => word && !letters[language].test(word))

test('each language is written in its own letters', () => {
  // In Russian and Ukrainian a whole word may be Latin, such as PDF, but not a lone letter that looks like a Cyrillic one.
  assert.deepEqual(
    faults((text, _english, language) => strangeWord(text, language)),
    [],
  )
  assert.deepEqual(
    Object.keys(rows).filter(english => strangeWord(english, 'en')),
    [],
  )
})

test('apostrophes and quotation marks are typographic', () => {
  // The wording of these Welsh texts is fixed, apostrophes included.
  const fixed =
    /^(This business is archived|Use Business structure|Enter the new business|A confirmed business deletion|ZRN Pane could not close)/
  assert.deepEqual(
    faults((text, english) => /['"]/.test(text) && !fixed.test(english)),
    [],
  )
})

const quoted: Readonly<Record<Language, RegExp>> = {
  en: /“([^”]+)”/g,
  ru: /«([^»]+)»/g,
  uk: /«([^»]+)»/g,
  pl: /„([^”]+)”/g,
  de: /„([^“]+)“/g,
  cy: /“([^”]+)”/g,
}
/** The names that a text gives in quotation marks: a way such as “Settings → Security” has several. Placeholders hold texts anyway. */
const namesIn = (text: string, language: Language) =>
  [...text.matchAll(quoted[language])].flatMap(([, names = '']) => names.split(' → ')).filter(name => !name.includes('{'))

test('who is told to press or open something finds it under that name', () => {
  const small = (text: string) => text.toLowerCase()
  for (const language of languages) {
    const texts = Object.entries<Row>(rows).map(([english, row]) => [english, language === 'en' ? shown(english) : row[language]] as const)
    const known = new Set(texts.map(([, text]) => small(text)))
    // Of a longer message, the first sentence. What begins small is a word, or the name of a file.
    const isKnown = (name: string) => known.has(small(name)) || texts.some(([, text]) => text.startsWith(`${name}. `))
    const meant = Map.groupBy(texts, ([english]) => small(shown(english)))
    for (const [english, text] of texts) {
      const names = namesIn(text, language)
      assert.deepEqual(
        { language, english, unknown: names.filter(name => /^\p{Lu}/u.test(name) && !isKnown(name)) },
        { language, english, unknown: [] },
      )
      for (const name of namesIn(shown(english), 'en')) {
        const translations = meant.get(small(name))?.map(([, translation]) => small(translation))
        const isNamed = !translations || names.some(other => translations.includes(small(other)))
        assert.ok(isNamed, `${language}: "${english}" doesn't say “${name}” as the program does: ${translations?.join(', ')}`)
      }
    }
  }
})

test('no translation is a copy of the English, save for words that are the same', () => {
  const names = ['PDF', '{hours} h', '{seconds} s']
  const same: Partial<Record<Language, readonly string[]>> = {
    pl: [
      '% VAT',
      'Administrator',
      'Bank',
      'Fitness',
      'Folder',
      'IT',
      'Import',
      'Logo',
      'Menu',
      'OK',
      'Offline',
      'Port',
      'Transport',
      'VAT',
    ],
    de: [
      'Administrator',
      'Bank',
      'Downloads',
      'England',
      'Fitness',
      'IT',
      'Import',
      'Logo',
      'Manager',
      'Name',
      'Normal',
      'OK',
      'Offline',
      'Port',
      'Position',
      'Ring',
      'Software',
      'Status',
      'Text',
      'Transport',
      'Updates',
      'Wales',
      'Website',
      'normal',
    ],
    cy: ['Logo', 'Staff'],
  }
  assert.deepEqual(
    faults(
      (text, english, language) =>
        text === english && /\p{L}/u.test(english.replace(/\{\w+\}/g, '')) && ![...names, ...(same[language] ?? [])].includes(english),
    ),
    [],
  )
})
