import type { BusinessType } from '../../shared/records.ts'
import type { UxContext } from '../context.ts'

/** The tax settings are only there for who may see them. */
export const isSole = ({ D }: Pick<UxContext, 'D'>) => D().tax.businessType === 'sole' || D().company.businessType === 'sole'

export const businessType = (ux: Pick<UxContext, 'D'>): BusinessType => (isSole(ux) ? 'sole' : 'limited')
