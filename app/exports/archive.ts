import type { ExportDetails, Main } from '../contract.ts'
import { type Entries, pack, type PackOptions } from './zip.ts'

/** Packs files into one archive where the user wants it, and notes it in the activity log. */
export async function saveArchive(
  main: Main,
  file: string,
  entries: Entries,
  { details, check, ...options }: PackOptions & { details?: ExportDetails; check?: () => void } = {},
): Promise<void> {
  const unchanged = main.session('Session changed during archive export. Try again.')
  const archive = await pack(entries, options)
  unchanged()
  await main.exportFile(file, archive, { format: 'ZIP', ...details }, check)
}
