export { apply } from './business-changes.ts'
export { languages as LANGUAGES } from '../shared/languages.ts'
export { numeric } from './helpers.ts'
