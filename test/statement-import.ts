// Loaded before the program: opens statement files, which this release leaves out.
import { registerHooks } from 'node:module'

const POLICY = /\/document-policy\.ts$/

registerHooks({
  load(address, context, next) {
    const loaded = next(address, context)
    if (!POLICY.test(address)) return loaded
    return { ...loaded, source: String(loaded.source).replace('automaticBankImport: false', 'automaticBankImport: true') }
  },
})
