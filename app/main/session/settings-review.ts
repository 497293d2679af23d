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
      title: 'Check your settings',
      message: 'Keep the settings shown now?',
      detail:
        'Some of your settings were damaged or could not be saved. Check that all your businesses are in the list. Your records are safe.',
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
      .catch(error => main.ask({ type: 'error', title: 'Check your settings', message: wordsFor(error), buttons: ['Close'] }))
  } catch {
    console.error('The question about recovered settings could not be shown.')
  }
}
