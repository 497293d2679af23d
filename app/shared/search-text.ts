/** How texts are compared in searches. Which apostrophe somebody typed says nothing, and a name that is pasted often ends with a blank. */
export const searchText = (text: string) =>
  text
    .normalize('NFC')
    .toLowerCase()
    .replaceAll(/[\u2018\u2019\u02bc\u0060\u00b4]/g, "'")
    .trim()

/** What is typed could be a telephone number. */
const isNumber = (typed: string) => /^[+(]?\d[\d\s()-]{4,}$/.test(typed)

/** Telephone numbers in one form, however they are grouped: 07700 900123 and +44 (0)7700 900123 are one number. */
const numbers = (text: string) => text.replaceAll(/(?:\+|\b00)44[\s-]*(?:\(?0\)?)?/g, '0').replaceAll(/(?<=\d)[\s()-]+(?=\d)|[()]/g, '')

/** Tells whether a text holds what was typed. */
export function finder(typed: string): (text: string) => boolean {
  const query = searchText(typed)
  const number = isNumber(query) && numbers(query)
  return text => searchText(text).includes(query) || (number !== false && numbers(text).includes(number))
}
