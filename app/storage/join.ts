// The Owner moves a business into a folder of its own, perhaps on another drive.

import { dirname } from 'node:path'
import type { Carrier } from '../carrier.ts'
import { awaitsNumber } from '../cloud/rules.ts'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { lookFirst } from '../look-first.ts'
import { programFolder } from '../program-folder.ts'
import { fields } from '../records/helpers.ts'
import { isOwner } from '../records/users/users.ts'
import type { StorageLocation } from '../shared/installation.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { refusal } from '../shared/refusal.ts'
import { realFolder, realPlace } from '../vault/originals/plain-path.ts'
import * as folders from '../vault/storage-folder.ts'

interface Handed {
  carrier: Carrier
  /** Of a running sync with the company's other computers. */
  engineStatus?(): { busy: boolean } | undefined
}

export function join(main: Main, host: Pick<Host, 'openFolder'>, handed: Handed) {
  const { carrier } = handed
  const review = lookFirst<StorageLocation>(main, {
    minutes: 5,
    changed: 'The storage review changed or expired. Choose the folder again.',
  })

  function requireOwner() {
    main.requireOpen()
    if (main.workspace.mode === 'usb' || !isOwner(main.user)) throw refusal('Only the business Owner can change the office storage folder.')
    if (!carrier.settingsAreSound) throw refusal('Recover the saved application settings before changing the storage folder.')
    if (main.records.travelState?.active) throw refusal('Return the active USB work before changing the office folder.')
    if (handed.engineStatus?.()?.busy || awaitsNumber(main.records)) {
      throw refusal('Finish the current cloud operation or pending invoice before changing folders.')
    }
  }

  return {
    async 'storage-folder-open'(request) {
      if (request !== undefined) throw refusal('Folder selection accepts no path.')
      main.requireOpen()
      const file = folders.checked(realPlace(main.vault.file))
      if (await host.openFolder(dirname(file))) throw refusal('Windows could not open the business storage folder.')
      return { opened: true }
    },

    async 'storage-folder-choose'(request) {
      if (request !== undefined) throw refusal('Choose the storage folder in the Windows dialog; no caller path is accepted.')
      requireOwner()
      review.forget()
      const { file } = main.vault
      const { records } = main
      const { canceled, filePaths } = await main.openFile({
        title: 'Choose a parent folder for this business',
        defaultPath: dirname(file),
        folder: true,
        createFolder: true,
      })
      const [parent] = filePaths
      if (canceled || parent === undefined) return { cancelled: true }
      requireOwner()
      if (main.records !== records) throw refusal('The business changed while choosing a folder.')
      const { id: profileId, storageLocations = [] } = main.profile
      if (storageLocations.length >= folders.MAX_LOCATIONS) {
        throw refusal('Ten managed copy locations are already registered. Review retained copies before creating another.')
      }
      const location = folders.createPlan({
        // The record names it as it really is.
        parent: realFolder(parent),
        source: realPlace(file),
        profileId,
        installationId: records.installationId,
        forbidden: [programFolder],
      })
      return {
        cancelled: false,
        token: review.show(location),
        sourceFolder: dirname(file),
        destinationFolder: location.folder,
        sourceKept: true,
      }
    },

    async 'storage-folder-move'(input) {
      const { confirm, token, ...others } = fields(input)
      if (confirm !== true || typeof token !== 'string' || Object.keys(others).length)
        throw refusal('Review and confirm the storage copy first.')
      requireOwner()
      const { what: location } = review.confirmed(token)
      review.forget()
      const { records } = main
      const unchanged = main.session(CHANGED)
      await carrier.moveTo(location, () => {
        unchanged()
        requireOwner()
        if (main.records !== records) throw refusal(CHANGED)
      })
      main.notify('state-changed')
      return main.publicState()
    },
  } satisfies Partial<Handlers>
}

const CHANGED = 'The business changed while copying; the original location stays active.'
