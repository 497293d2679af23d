import type { Answers } from '../desktop.fake.ts'
import type { PublicState } from '../../shared/state.ts'

/** A business that moves to a memory stick. */
export const storageAnswers = (state: () => PublicState): Answers => ({
  'storage-folder-open': () => ({ opened: true }),
  'storage-folder-choose': () => ({
    cancelled: false,
    token: 'a'.repeat(64),
    sourceFolder: state().workspace.storage.folder ?? '',
    destinationFolder: '/media/maria/Stick/ZRNPane-5b9a1f0e-2c3d-4e5f-8a7b-6c5d4e3f2a1b',
    sourceKept: true,
  }),
  'storage-folder-move': () => state(),
  'object-vault-migrate': () => ({ state: state(), legacyRetained: true }),
})
