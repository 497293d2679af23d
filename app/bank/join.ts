import type { Join } from '../contract.ts'
import { documentPolicy } from '../shared/document-policy.ts'
import { bankImport } from './import.ts'

export const join: Join = main => bankImport(main, documentPolicy)
