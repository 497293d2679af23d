// The activity log: chained entries that are never changed, what a save adds to them, and what is shown of them.
export * from './audit-chain.ts'
export * from './audit-changes.ts'
export * from './audit-view.ts'
