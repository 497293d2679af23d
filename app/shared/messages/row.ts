import type { Row } from '../texts/row.ts'

/** The text of a failure, under its English like every text, with the error codes that show it. */
export type Messages = Readonly<Record<string, Row & { readonly codes: readonly string[] }>>
