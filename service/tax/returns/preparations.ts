import type { TaxFilingFormType } from '#domain/tax/returns/kinds.ts'
import { citAnnual } from './cit-annual.ts'
import { citQuarterly } from './cit-quarterly.ts'
import type { ReturnPreparation } from './preparation.ts'
import { vatGeneral } from './vat-general.ts'
import { vatSmallScale } from './vat-small-scale.ts'

export const preparations: Readonly<Record<TaxFilingFormType, ReturnPreparation>> = {
  vat_small_scale: vatSmallScale,
  vat_general: vatGeneral,
  cit_quarterly: citQuarterly,
  cit_annual: citAnnual,
}
