export { apply } from './business-changes.ts'
export { languages as LANGUAGES } from '../../shared/languages.ts'
export { COUNTRIES } from '../../shared/records/preferences.ts'
export { numeric } from '../helpers.ts'
