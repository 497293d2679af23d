import { open, readFile, stat } from 'node:fs/promises'
import type { Main } from '../contract.ts'
import type { Host } from '../host/host.ts'
import { canImport, fromNativeImage } from '../records/documents/work-photo.ts'
import { typeOf } from '../shared/document-mime.ts'
import type { Handlers } from '../shared/operations/index.ts'
import { codedRefusal, refusal } from '../shared/refusal.ts'
import { LIMITS } from '../shared/storage-limits.ts'
import { withPicture } from './codec.ts'

/** The pictures that customer documents may show. The window's page never sees the files. */
export const pictureHandlers = (main: Main, host: Host) =>
  ({
    async 'company-logo-choose'() {
      main.requireWrite()
      const { canceled, filePaths } = await main.openFile({
        filters: [{ name: 'Logo image', extensions: ['png', 'jpg', 'jpeg', 'webp'] }],
      })
      const [path] = filePaths
      if (canceled || !path) return main.publicState()

      const { file, type } = await readLogo(path)
      const decoded = await withPicture(host, file, type, () => true)
      if (!decoded) throw codedRefusal('LOGO_IMAGE_INVALID', 'Use a valid logo below 16 megapixels.')
      main.requireWrite()
      const copy = main.copy()
      copy.company.logo = `data:${type};base64,${file.toString('base64')}`
      return main.commit(copy)
    },

    async 'invoice-work-photo-choose'() {
      main.requireWrite()
      const unchanged = main.session('Session changed. Choose the work photo again.')
      const { canceled, filePaths } = await main.openFile({ filters: [{ name: 'Work photo', extensions: ['jpg', 'jpeg', 'png'] }] })
      const [path] = filePaths
      if (canceled || !path) return null
      main.requireWrite()
      unchanged()

      const file = await readPhoto(path)
      if (!canImport(file)) throw refusal('Choose a valid JPEG or PNG photo under 16 megapixels.')
      const photo = await withPicture(host, file, typeOf(file) ?? '', fromNativeImage)
      if (!photo) throw refusal('Choose a valid photo under 16 megapixels.')
      return photo
    },
  }) satisfies Partial<Handlers>

async function readLogo(path: string) {
  const status = await stat(path)
  if (!status.isFile()) throw refusal('Unsupported image file.')
  if (status.size > LIMITS.logo) throw refusal('Use a logo below 2 MiB.')
  const file = await readFile(path)
  if (file.length > LIMITS.logo) throw refusal('Use a logo below 2 MB.')
  const type = typeOf(file)
  if (!type?.startsWith('image/')) throw refusal('Unsupported image file.')
  return { file, type }
}

async function readPhoto(path: string): Promise<Buffer> {
  const handle = await open(path)
  try {
    const status = await handle.stat()
    if (!status.isFile() || status.size < 1 || status.size > LIMITS.workPhoto) throw refusal('Choose a photo under 8 MiB.')
    const file = Buffer.alloc(status.size)
    const { bytesRead } = await handle.read(file, 0, file.length, 0)
    if (bytesRead < file.length || (await handle.stat()).size !== file.length) throw refusal('The photo file changed. Select it again.')
    return file
  } finally {
    await handle.close()
  }
}
