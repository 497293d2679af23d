import { features } from '../../shared/presentation.ts'
import type { UxContext } from '../context.ts'

/** Whether anything is said of workers: the business has them, and this user may see them. */
export const workersShown = ({ D, allowed }: Pick<UxContext, 'D' | 'allowed'>) => features(D()).workers && allowed('workers.view')
