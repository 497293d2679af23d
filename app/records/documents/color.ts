/** The accent colour of customer documents while nobody has chosen another. */
export const PLAIN_COLOR = '#2652df'

export const isColor = (value: unknown): value is string => typeof value === 'string' && /^#[\da-f]{6}$/i.test(value)

/** An accent colour as records and style sheets may have it, whatever was given. */
export const accent = (value: unknown): string => (isColor(value) ? value : PLAIN_COLOR)
