// What the rest of the program knows of the records' ground rules. Files in this folder import the single files.
export { append as audit } from './audit-chain.ts'
export { calculate } from './calculate.ts'
export { clientInput } from './client-input.ts'
export { companyInput } from './company-input.ts'
export { docInput, repeatInput } from './drafts.ts'
export { date, decimal, escape, id, text, today } from './helpers.ts'
export { initial } from './initial.ts'
