import type { Main } from '../../contract.ts'
import { isOwner } from '../../records/users/users.ts'
import { wordsFor } from '../../shared/system-errors.ts'
import { acceptMeta } from '../saving/metadata.ts'
import { currentUser, type ProcessState } from '../process.ts'

/**
 * Lets an Owner say whether the settings in use are the right ones, after they were recovered or could not be saved.
 * It doesn't hold up the opening of the business.
 */
export async function offerSettings(main: Main, state: ProcessState): Promise<void> {
  if (!state.metadataFault || !isOwner(currentUser(state))) return
  try {
    const unchanged = main.session()
    const answer = await main.ask({
      type: 'question',
      title: 'Settings need your review',
      message: 'Use the settings that are in use now?',
      detail:
        'The list of businesses and other settings outside your records were recovered, or could not be saved. Check that all your businesses are listed. Your records are not affected.',
      buttons: ['Use these settings', 'Not now'],
      defaultId: 0,
      cancelId: 1,
    })
    if (answer !== 0) return
    const accept = () => {
      unchanged()
      acceptMeta(state)
      main.notify('state-changed')
    }
    await state.writes
      .run(accept, { defer: true })
      .catch(error => main.ask({ type: 'error', title: 'Settings need your review', message: wordsFor(error), buttons: ['Close'] }))
  } catch {
    console.error('The question about recovered settings could not be shown.')
  }
}
