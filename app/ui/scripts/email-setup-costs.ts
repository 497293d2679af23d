export * as emailSetup from '../email/setup.ts'
export * as costs from '../workflow/costs.ts'
