import manifest from '../../package.json' with { type: 'json' }
import type { Carrier } from '../carrier.ts'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { programFolder } from '../program-folder.ts'
import { travelHandlers } from './operations.ts'

export const join = (main: Main, host: Host, { carrier }: { carrier: Carrier }) =>
  travelHandlers(main, carrier, { program: programFolder, version: manifest.version, userData: host.folders.userData })
