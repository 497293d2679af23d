import type { Choice } from '../../shared/builders.ts'
import { CATEGORIES as TAX_CATEGORIES } from '../../shared/expense-categories.ts'
import type { Text, Translate } from '../../shared/texts/index.ts'

const USUAL = [
  'Materials',
  'Travel',
  'Software',
  'Insurance',
  'Labour',
  'Rent',
  'Utilities',
  'Equipment',
  'Other',
] as const satisfies Text[]

const OWN_WORDS: ReadonlySet<string> = new Set([...USUAL, ...Object.values(TAX_CATEGORIES)])

/** A category as stored. The usual ones are words of the program, others are the user's own. */
export const categoryName = (T: Translate, category: string) => (OWN_WORDS.has(category) ? T(category as Text) : category)

/** The usual categories, and the one that an expense has if it is another. */
export const categoryChoices = (T: Translate, category = ''): Choice[] =>
  [...new Set([...USUAL, category || 'Other'])].map(name => [name, categoryName(T, name)])
