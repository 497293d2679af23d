import { today } from '../../shared/business-date.ts'
import { KNOWN } from '../../shared/tax-year.ts'
import type { UxContext } from '../context.ts'

/** The tax settings are only there for who may see them. */
export const isSole = ({ D }: Pick<UxContext, 'D'>) => D().tax.businessType === 'sole' || D().company.businessType === 'sole'

/** Until when there are figures: a sole trader's end with the last known tax year. */
export const lastFigures = (ux: Pick<UxContext, 'D'>) => (isSole(ux) && today() > KNOWN.to ? KNOWN.to : today())
