export * as travel from '../travel/travel.ts'
export * as history from '../activity/history.ts'
