export type Values = Readonly<Record<string, string | number>>

/** Puts values into the places of their `{names}`. A value stands as it is, also with braces or dollar signs in it. */
export const fill = (text: string, values: Values): string =>
  text.replace(/\{(\w+)\}/g, (place, name: string) => (Object.hasOwn(values, name) ? String(values[name]) : place))
