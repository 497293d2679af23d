import { B } from '../../shared/builders.ts'
import type { UxContext } from '../context.ts'

/** The way on for whoever meets something that Offline forbids. */
export const allowInternet = ({ T, allowed }: UxContext) => allowed('settings.manage') && B('x-internet-mode', T('Allow internet'))
