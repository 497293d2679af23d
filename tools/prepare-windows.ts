// What the tests of the Windows program need: a minute's work on a new computer, done in a process of its own while others run. It fails
// where something is missing, and says what.
import { buildHelpers } from './helpers.ts'
import { hasSigner, WITHOUT_SIGNER } from './signing.ts'
import { hasSetupMaker, WITHOUT_SETUP_MAKER } from './windows-setup.ts'
import { WITHOUT_WINE, wineEnvironment } from './wine.ts'

const missing = [
  ...(wineEnvironment() ? [] : [WITHOUT_WINE]),
  ...(hasSigner() ? [] : [WITHOUT_SIGNER]),
  ...(hasSetupMaker() ? [] : [WITHOUT_SETUP_MAKER]),
]
for (const text of missing) console.error(`Tests of the Windows program are left out: ${text}`)
if (missing.length > 0) process.exitCode = 1
// Otherwise the first tests would each build them at the same time.
else buildHelpers()
