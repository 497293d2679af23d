/** What a column of a bank's table can hold. */
export const BANK_FIELDS = [
  'date',
  'description',
  'reference',
  'amount',
  'in',
  'out',
  'fee',
  'balance',
  'direction',
  'state',
  'currency',
  'account',
  'id',
] as const
export type BankField = (typeof BANK_FIELDS)[number]
