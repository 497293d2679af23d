/** With thousands set apart, in the English way and the other; and with a point or a comma before the pence. */
const FORMS = [/^(\d{1,3}(?:[\s,]\d{3})+)\.(\d+)$/, /^(\d{1,3}(?:[\s.]\d{3})+),(\d+)$/, /^(\d{1,3}(?:\s\d{3})+)$/, /^(\d*)[.,](\d{0,2})$/]

/**
 * A typed number as the records read it: `1,5` is 1.5 and `£1,234.50` is 1234.50.
 * What could mean two numbers, such as `1,234`, stays as it is and isn't accepted.
 */
export function plainNumber(typed: string): string {
  const [, minus = '', text = ''] = /^(?:£\s*)?([-−]?)\s*(?:£\s*)?(.*)$/s.exec(typed.trim()) ?? []
  const found = FORMS.map(form => form.exec(text)).find(match => match !== null)
  const [, whole = '', fraction = ''] = found ?? []
  const sign = minus && '-'
  if (!whole && !fraction) return sign + text
  return sign + (whole.replaceAll(/\D/g, '') || '0') + (fraction && `.${fraction}`)
}
