/** Something read from a file: any member may be missing or be of another kind. */
export type Unchecked<T> = { readonly [K in keyof T]?: unknown } | null | undefined

/** How many entries a collection may have. The activity log may have any number. */
export const MOST = 100_000

export const isMissing = (value: unknown) => value === undefined || value === null

export const isText = (value: unknown, max = 20_000): value is string => typeof value === 'string' && value.length <= max

export const isWhole = (value: unknown, min = 0, max = Number.MAX_SAFE_INTEGER): value is number =>
  Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max

export const isNumber = (value: unknown, min = 0): value is number => Number.isFinite(value) && (value as number) >= min

export const isList = (value: unknown, max = MOST): value is unknown[] => Array.isArray(value) && value.length <= max

export const isOneOf = (allowed: readonly unknown[], value: unknown) => allowed.includes(value)

export const isTime = (value: unknown): value is string => typeof value === 'string' && !Number.isNaN(Date.parse(value))

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value)

/** Whether this could be what `digest` gives. */
export const isDigest = (value: unknown): value is string => typeof value === 'string' && /^[\da-f]{64}$/.test(value)

/** The bytes that a Base64 text stands for, or nothing where it is no proper one or they are more than `max`. */
export function fromBase64(text: string, max: number): Buffer | undefined {
  if (text.length > 4 * Math.ceil(max / 3)) return undefined
  const bytes = Buffer.from(text, 'base64')
  // Decoding skips what is no Base64; only a text that comes back the same is one.
  return bytes.length <= max && bytes.toString('base64') === text ? bytes : undefined
}

/** Whether an id is there and new; remembers it. */
export const isNew = (value: unknown, seen: Set<unknown>) => Boolean(value) && seen.size < seen.add(value).size
