// What the program can run as beside itself. Each has a folder of its own, so that it never opens anybody's real records.
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Host } from '../../host/host.ts'
import type { Launch } from '../command-line.ts'
import * as googleTest from './google-test.ts'
import * as mini from './mini.ts'
import * as sandbox from './sandbox.ts'

/** Decides it once, before anything is written. Throws where the program may not run like this. `entry`: the entry module's folder. */
export async function environment(
  { launch, folders }: Pick<Host, 'launch' | 'folders'>,
  { folder = '', ...wanted }: Launch,
  entry: string,
) {
  const own = { appData: folders.appData, folder }
  const marker = join(entry, 'oauth100-test-build.json')
  if (existsSync(marker)) googleTest.validate(marker, own)
  const chosen = await sandbox.load(entry, own)
  if (wanted.mini) mini.validateProfile(own, { otherwise: launch.packaged || chosen !== undefined })
  return { mini: wanted.mini, sandbox: chosen }
}
