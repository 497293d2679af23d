// The main side for trying screens and for their tests: it answers as told, out of the same contract.
import { wire } from '../shared/messages/failure.ts'
import { type EventName, type Events, EVENTS, functionName, type OperationName, operationNames } from '../shared/operations/index.ts'
import type { Signatures } from '../shared/operations/index.ts'
import type { BootState, PublicState } from '../shared/state.ts'
import { bankAnswers } from './bank/bank.fake.ts'
import { originalAnswers } from './evidence/evidence.fake.ts'
import { clientListAnswers } from './clients/import.fake.ts'
import { storageAnswers } from './cloud/storage.fake.ts'
import type { Answer, Desktop } from './desktop.ts'
import { oldInvoiceAnswers } from './old-invoices/old-invoices.fake.ts'
import { privacyAnswers } from './privacy/privacy.fake.ts'
import { sampleBoot, sampleFigures, sampleState } from './sample.fake.ts'
import { sampleMonth, samplePay } from './staff/staff.fake.ts'
import { taxAnswers } from './tax/tax.fake.ts'

export type Answers = { [N in OperationName]?: (...args: Parameters<Signatures[N]>) => Answer<N> | Promise<Answer<N>> }

export interface FakeDesktop {
  desktop: Desktop
  /** What the page asked for. */
  calls: [name: OperationName, ...args: unknown[]][]
  /** What it answers, or throws as a failure. */
  answers: Answers
  /** What a read answers. Set another one before `push('state-changed')`. */
  state: PublicState
  boot: BootState
  push<E extends EventName>(event: E, ...value: Events[E] extends undefined ? [] : [value: Events[E]]): void
}

/** Answers the reads, unlock and lock by itself; everything else, and those too if given, by `answers`. What these throw is a failure. */
export function fakeDesktop(answers: Answers = {}, { state = sampleState(), boot = sampleBoot({ sessionOpen: true }) } = {}): FakeDesktop {
  const listeners = new Map<string, ((value: unknown) => void)[]>()
  const fake: FakeDesktop = {
    desktop: {} as Desktop,
    calls: [],
    answers: {},
    state,
    boot,
    push: (event, ...[value]) => listeners.get(event)?.forEach(listener => listener(value)),
  }
  fake.answers = {
    'boot-state': () => fake.boot,
    'public-state': () => fake.state,
    'activity-ping': () => true,
    'page-renew': () => true,
    'locale-set': language => (fake.boot = { ...fake.boot, locale: language }).locale,
    'business-figures': () => sampleFigures(),
    'worker-month': ({ month }) => sampleMonth(month),
    'worker-photo': () => null,
    'payroll-estimate': () => samplePay(),
    ...bankAnswers(() => fake.state),
    ...originalAnswers(() => fake.state),
    ...clientListAnswers(() => fake.state),
    ...oldInvoiceAnswers(() => fake.state),
    ...storageAnswers(() => fake.state),
    ...privacyAnswers(() => fake.state),
    ...taxAnswers,
    'window-theme-set': () => ({ supported: false, height: 0 }),
    'vault-unlock': () => {
      fake.boot = { ...fake.boot, sessionOpen: true }
      return fake.state
    },
    'session-lock': () => {
      fake.boot = { ...fake.boot, sessionOpen: false }
      fake.push('session-locked')
      return true
    },
    ...answers,
  }
  const ask =
    (name: OperationName) =>
    async (...args: unknown[]) => {
      fake.calls.push([name, ...args])
      try {
        const answer = fake.answers[name] as ((...args: unknown[]) => unknown) | undefined
        if (!answer) throw new Error(`The fake main side has no answer for "${name}".`)
        return { ok: true, value: structuredClone(await answer(...structuredClone(args))) }
      } catch (error) {
        return wire(error)
      }
    }
  const subscribe = (event: EventName) => (listener: (value: unknown) => void) => {
    listeners.set(event, [...(listeners.get(event) ?? []), listener])
  }
  Object.assign(
    fake.desktop,
    Object.fromEntries(operationNames.map(name => [functionName(name), ask(name)])),
    Object.fromEntries(EVENTS.map(event => [functionName(event), subscribe(event)])),
  )
  return fake
}
