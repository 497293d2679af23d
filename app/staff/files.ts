import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { withPicture } from '../pictures/codec.ts'
import { append as audit } from '../records/activity/chain.ts'
import { decode } from '../records/attachments.ts'
import { fields } from '../records/helpers.ts'
import type { Handlers } from '../shared/operations/index.ts'
import type { BusinessRecords, Worker, WorkerAttachment } from '../shared/records.ts'
import { refusal } from '../shared/refusal.ts'
import type { PublicState } from '../shared/state.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import { asset, attach, MAX_FILE, tooLarge } from './staff-assets.ts'

export function workerOf({ workers }: Pick<BusinessRecords, 'workers'>, id: unknown): Worker {
  const worker = workers.find(worker => worker.id === id)
  if (!worker) throw refusal('Worker not found.')
  return worker
}

const IMAGES = ['png', 'jpg', 'jpeg', 'webp']

/** The photo and documents of a worker come in and go out as files that the user chooses. */
export const fileHandlers = (main: Main, host: Host) => {
  /** Has a file chosen for a worker and keeps it. False: nothing was chosen. */
  async function add(id: unknown, photo: boolean, check: (item: WorkerAttachment) => unknown = () => {}): Promise<PublicState | false> {
    main.requireWrite()
    workerOf(main.records, id)
    const { canceled, filePaths } = await main.openFile({
      filters: [
        photo
          ? { name: 'Worker photo below 1 MB', extensions: IMAGES }
          : { name: 'Worker document below 5 MB', extensions: ['pdf', ...IMAGES] },
      ],
    })
    const [path] = filePaths
    if (canceled || !path) return false

    const status = await stat(path)
    if (!status.isFile() || status.size > (photo ? LIMITS.photo : MAX_FILE)) throw tooLarge(photo)
    const item = asset(await readFile(path), basename(path), photo)
    await check(item)
    main.requireWrite()
    const copy = main.copy()
    attach(workerOf(copy, id), item, photo)
    audit(copy, photo ? 'Updated worker photo' : 'Added private worker document')
    return main.commit(copy)
  }

  return {
    'worker-photo-choose': id =>
      add(id, true, async ({ data, type }) => {
        const decoded = await withPicture(host, Buffer.from(data as string, 'base64'), type, () => true)
        if (!decoded) throw refusal('Use a valid photo below 16 megapixels.')
      }),
    'worker-document-add': id => add(id, false),

    'worker-photo'(id) {
      main.requireOpen()
      const { photo } = workerOf(main.records, id)
      return photo ? `data:${photo.type};base64,${Buffer.from(decode(photo.data, LIMITS.photo)).toString('base64')}` : null
    },

    async 'worker-document-export'(input) {
      main.requireOpen()
      const { workerId, id } = fields(input)
      const document = main.records.workers.find(worker => worker.id === workerId)?.documents?.find(document => document.id === id)
      if (!document) throw refusal('Document not found.')
      const { canceled, filePath } = await main.saveFile({
        title: 'Export readable worker document — store securely',
        defaultPath: basename(document.name),
      })
      if (canceled || !filePath) return false
      await main.exportFile(filePath, decode(document.data, MAX_FILE))
      return true
    },

    'worker-attachment-remove'(input) {
      main.requireWrite()
      const { workerId, id, photo } = fields(input)
      const copy = main.copy()
      const worker = workerOf(copy, workerId)
      if (photo === true) delete worker.photo
      else worker.documents = worker.documents?.filter(document => document.id !== id) ?? []
      audit(copy, 'Removed worker attachment')
      return main.commit(copy)
    },
  } satisfies Partial<Handlers>
}
