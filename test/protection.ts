import { osProtection as real } from '../app/google/protection.ts'
import { strings } from '../app/google/strings.fake.ts'

export const osProtection: typeof real = () => real(strings(), 'win32')
