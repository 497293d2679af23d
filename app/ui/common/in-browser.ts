import { notice, twoLines } from '../../shared/builders.ts'
import type { Markup } from '../../shared/markup.ts'
import type { UxContext } from '../context.ts'

/** Somebody is signing in with Google in the browser. `cancel` is the way back for whoever sees no window of it. */
export const inBrowser = ({ T }: Pick<UxContext, 'T'>, cancel: Markup): Markup =>
  notice(twoLines(T('Complete sign-in in your browser.'), T('No browser window? Cancel, then try again.')), { warm: true, buttons: cancel })
