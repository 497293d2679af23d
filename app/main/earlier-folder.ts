import { existsSync, rmdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Host } from '../host/host.ts'
import { rename } from '../vault/durable-write.ts'

/**
 * The user data folder had another name before. All that is in it moves along, so that nobody's records seem gone. While something
 * keeps it from moving, the program works in it as it is. False: another one does, and has been told to show itself.
 */
export async function takeOver(
  { folders, singleInstance }: Pick<Host, 'folders' | 'singleInstance'>,
  earlierName: string,
): Promise<boolean> {
  const earlier = join(folders.appData, earlierName)
  if (!existsSync(earlier) || existsSync(join(folders.userData, 'activation.json'))) return true
  if (!(await singleInstance(earlier))) return false
  try {
    // Somebody may have made the new one already. It goes only if it is empty.
    if (existsSync(folders.userData)) rmdirSync(folders.userData)
    rename(earlier, folders.userData)
  } catch {
    folders.userData = earlier
  }
  return true
}
