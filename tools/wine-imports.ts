// Loaded into every process that runs under wine. There each look at a file takes milliseconds, since wine asks another program about its drive,
// and Node.js looks several times at a module before it reads it: that was most of the program's start. What an import names by its whole path
// is there, or reading it fails.
import { registerHooks } from 'node:module'

registerHooks({
  resolve: (specifier, context, next) =>
    /^\.\.?\/.*\.ts$/.test(specifier) && context.parentURL?.startsWith('file:') && context.conditions.includes('import')
      ? { url: new URL(specifier, context.parentURL).href, format: 'module-typescript', shortCircuit: true }
      : next(specifier, context),
})
