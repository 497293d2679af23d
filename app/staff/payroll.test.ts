import assert from 'node:assert/strict'
import { afterEach, beforeEach, test } from 'node:test'
import { setDay } from '../main/sample.fake.ts'
import { add, setClock } from '../shared/business-date.ts'
import type { Worker } from '../shared/records.ts'
import { rows } from '../shared/texts/translator.ts'
import { BELOW_MINIMUM } from '../shared/staff-figures.ts'
import { KNOWN, NEWEST } from '../shared/tax-year.ts'
import { payroll } from './payroll.ts'
import { workerInput } from './worker-profile.ts'

beforeEach(() => setDay('2026-10-15'))
afterEach(() => setClock())

const worker = (more: Partial<Worker> = {}) => ({ ...workerInput({ name: 'Ann', rate: '12.71' }), ...more })
const pay = (input: object, more: Partial<Worker> = {}) => payroll({ date: '2026-10-15', hours: '40', ...input }, worker(more))

test('the pay of a week or a month, to the penny', () => {
  const NAMES = ['base', 'holiday', 'gross', 'incomeTax', 'employeeNI', 'employerNI', 'pensionEmployee', 'net', 'employerCost'] as const
  const rolled = { holidayType: 'irregular', holidayPay: 'rolled' } as const
  const cases: [input: object, worker: Partial<Worker>, expected: number[]][] = [
    [{}, {}, [50_840, 0, 50_840, 5333, 2131, 6186, 0, 43_376, 57_026]],
    [{}, { pension: true }, [50_840, 0, 50_840, 5333, 2131, 6186, 1554, 41_822, 58_191]],
    [{ hours: '30' }, rolled, [38_130, 4602, 42_732, 3712, 1482, 4970, 0, 37_538, 47_702]],
    // The bonus earns no holiday pay; the basic rate knows no allowance.
    [{ hours: 0, bonus: '123.45' }, { ...rolled, taxCode: 'SBR', region: 'Scotland' }, [0, 0, 12_345, 2469, 0, 412, 0, 9876, 12_757]],
    [{ hours: '' }, {}, [0, 0, 0, 0, 0, 0, 0, 0, 0]],
    [{ hours: 100, rate: '10' }, { payPeriod: 'monthly', taxCode: '0T' }, [100_000, 0, 100_000, 20_000, 0, 8745, 0, 80_000, 108_745]],
  ]
  for (const [input, more, expected] of cases) {
    const estimate = pay(input, more)
    assert.deepEqual(
      NAMES.map(name => estimate[name]),
      expected,
      JSON.stringify([input, more]),
    )
  }
  assert.equal(pay({ hours: 1, rate: '12.715' }).base, 1272)
  assert.ok(pay({}, { region: 'Scotland' }).incomeTax !== pay({}).incomeTax)
})

test('what can’t be estimated is refused with its reason', () => {
  const cases: [input: object, worker: Partial<Worker>, refused: RegExp][] = [
    [{ date: '2025-04-05' }, { status: 'contractor' }, /^UK estimates support verified tax years/],
    [{ date: '2026-02-30' }, {}, /^Choose a valid payment date\.$/],
    [{}, { status: 'contractor' }, /^Contractor payments are recorded separately/],
    [{}, { taxCode: '1257l' }, /^Tax code is outside the supported planning calculator\./],
    [{}, { taxCode: 'S1257L' }, /^Tax code S1257L requires Scotland/],
    [{ hours: undefined }, {}, /^Enter a valid non-negative number\.$/],
    [{ hours: 745 }, {}, /^Enter a valid non-negative number\.$/],
    [{ hours: '7.1234' }, {}, /^Use a valid number/],
    [{ rate: '' }, {}, /^Use a valid number/],
    [{}, { niCategory: 'X' }, /^Unsupported payroll planning inputs\.$/],
  ]
  for (const [input, more, message] of cases) assert.throws(() => pay(input, more), { message }, JSON.stringify([input, more]))
  assert.throws(() => payroll({ hours: 1 }, worker(), { country: 'IE' }), { message: 'Automatic tax rules are available for UK only.' })
})

test('a rate below the living wage is said, in every language', () => {
  const low = (date: string, rate: string, hours: number = 1) => pay({ date, rate, hours }).warnings.at(-1) ?? ''
  assert.match(low('2026-10-15', '12.70'), /^Rate is below the 21\+ National Living Wage \(£12\.71 from 2026-04-01\)\./)
  assert.match(low(add(KNOWN.to, -3), '20'), /^Minimum-wage guidance is not verified for this date\./)
  assert.match(low('2026-10-15', '12.71'), /^Employer NI/)
  assert.match(low('2026-10-15', '1', 0), /^Employer NI/)
  const { minimumWage, warnings } = pay({ date: '2026-10-15', rate: '1', hours: 1 }, { pension: true })
  assert.deepEqual(minimumWage, { rate: '12.71', from: '2026-04-01' })
  // The last one has places for these values.
  for (const warning of [...warnings.slice(0, -1), BELOW_MINIMUM]) assert.ok(Object.hasOwn(rows, warning), warning)
  const { employee, relief, employer } = NEWEST.pension
  const shares = [`${employee * 100}% employee`, `${relief * 100}% provider`, `${employer * 100}% employer`]
  assert.ok(
    shares.every(share => warnings.join().includes(share)),
    'the warning names the shares that the rules have',
  )
})
