// The activity log: chained entries that are never changed, what a save adds to them, and what is shown of them.
export * from './chain.ts'
export * from './changes.ts'
export { prove } from './packed.ts'
export * from './view.ts'
