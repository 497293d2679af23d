export * from '../shared/money-math.ts'
