import { bank } from './bank.ts'
import { cloud } from './cloud.ts'
import { documents } from './documents.ts'
import { email } from './email.ts'
import { evidence } from './evidence.ts'
import { google } from './google.ts'
import { help } from './help.ts'
import { oldInvoices } from './old-invoices.ts'
import { privacy } from './privacy.ts'
import { records } from './records.ts'
import { shell } from './shell.ts'
import { staff } from './staff.ts'
import { tax } from './tax.ts'
import { travel } from './travel.ts'
import { updates } from './updates.ts'
import { vault } from './vault.ts'
import { workflow } from './workflow.ts'
import type { Operation, Rule } from './row.ts'

export * from './actions.ts'
export * from './events.ts'
export * from './function-name.ts'

const subjects = [
  records,
  vault,
  shell,
  documents,
  workflow,
  email,
  bank,
  evidence,
  oldInvoices,
  staff,
  tax,
  help,
  google,
  cloud,
  travel,
  updates,
  privacy,
]

/** Every operation that the page may ask of the main side. */
export const operations = {
  ...records,
  ...vault,
  ...shell,
  ...documents,
  ...workflow,
  ...email,
  ...bank,
  ...evidence,
  ...oldInvoices,
  ...staff,
  ...tax,
  ...help,
  ...google,
  ...cloud,
  ...travel,
  ...updates,
  ...privacy,
}

const all = subjects.flatMap(Object.keys)
if (new Set(all).size !== all.length)
  throw new Error(`Operations with the same name: ${all.filter((name, i) => all.indexOf(name) !== i).join(', ')}`)

type Table = typeof operations
export type OperationName = keyof Table
export const operationNames = Object.keys(operations) as OperationName[]

export type Signatures = { [N in OperationName]: Table[N] extends Operation<infer F> ? F : never }

/** What comes from the page is unknown until it is checked. */
type Unchecked<A extends readonly unknown[]> = { [K in keyof A]: unknown }
export type Handlers = {
  [N in OperationName]: (...args: Unchecked<Parameters<Signatures[N]>>) => ReturnType<Signatures[N]> | Promise<ReturnType<Signatures[N]>>
}

export const isOperation = (name: string): name is OperationName => Object.hasOwn(operations, name)
export const rule = (name: OperationName): Rule => operations[name]

/**
 * The password that somebody has typed to confirm what he asks for, and the request without it, as its handler gets it; nothing where it
 * needs none.
 */
export function confirmation(name: OperationName, [sent, ...more]: readonly unknown[]): Confirmed | undefined {
  const { confirms, confirmsNot = [], keepsPassword } = rule(name)
  const input = (typeof sent === 'object' && sent !== null ? sent : {}) as Record<string, unknown>
  if (!confirms || confirmsNot.some(action => action === input['action'])) return undefined
  const { [confirms]: password, ...others } = input
  return { password, args: keepsPassword || input !== sent ? [sent, ...more] : [others, ...more] }
}
interface Confirmed {
  password: unknown
  args: readonly unknown[]
}
