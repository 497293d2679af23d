// Loaded into each test file's process: ends it when something that a test left running would hold it for ever.
// The runner's own way (--test-force-exit) ends it before its last results have been passed on, so tests go missing.
import { after } from 'node:test'

after(() => void setTimeout(() => process.exit(), 1000).unref())
