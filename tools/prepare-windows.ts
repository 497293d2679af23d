// What the tests of the Windows program need: a minute's work on a new computer, done in a process of its own while others run.
import { hasSigner } from './signing.ts'
import { hasSetupMaker } from './windows-setup.ts'
import { wineEnvironment } from './wine.ts'

if (wineEnvironment()) {
  hasSigner()
  hasSetupMaker()
}
