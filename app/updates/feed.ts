// Where the program's maker tells of new versions. Only a release that was cleared for it carries the marker that switches this on.
import { lstatSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { hasExactly } from '../records/helpers.ts'
import type { BusinessRecords } from '../shared/records.ts'
import type { Preferences } from '../shared/records/preferences.ts'

/** A setting of the build, as the addresses of the account service are. */
export const URL = 'https://updates.zrnpane.example/updates/windows/stable.flmanifest'

const MARKER = 'publisher-update-feed.json'
const TESTS = ['local-qa-environment.json', 'staging-qa-environment.json']

/** The maker's address, if this release may use it. `directory` holds the markers. */
export function load({ directory, appVersion, portable }: { directory: string; appVersion: string; portable: boolean }): string {
  try {
    if (portable || TESTS.some(name => lstatSync(join(directory, name), { throwIfNoEntry: false }))) return ''
    const file = join(directory, MARKER)
    const found = lstatSync(file)
    if (!found.isFile() || found.nlink !== 1 || found.size > 1024) return ''
    const marker: unknown = JSON.parse(readFileSync(file, 'utf8'))
    const isOurs =
      hasExactly(marker, ['version', 'appVersion', 'channel', 'publicReady']) &&
      marker.version === 1 &&
      marker.publicReady === true &&
      marker.channel === 'stable' &&
      marker.appVersion === appVersion
    return isOurs ? URL : ''
  } catch {
    return ''
  }
}

/** New businesses begin with the maker's address, where there is one. */
export function seed(records: BusinessRecords, url: string): BusinessRecords {
  if (url === URL) records.preferences.updateUrl = url
  return records
}

/** All that decides which release is offered: where it changes, what was found no longer holds. */
export const selection = ({ updateUrl, updateChannel, skippedUpdateVersion, offline }: Preferences): string =>
  JSON.stringify([updateUrl || '', updateChannel || 'stable', skippedUpdateVersion || '', offline || false])
