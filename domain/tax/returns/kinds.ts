import { keysOf } from '../../options.ts'
import { concerns, type Filer, filingOf } from '../filings.ts'
import { citAnnual } from './cit-annual.ts'
import { citQuarterly } from './cit-quarterly.ts'
import type { ReturnKind } from './kind.ts'
import { vatGeneral } from './vat-general.ts'
import { vatSmallScale } from './vat-small-scale.ts'

/** In the order in which they are offered. */
const kinds = {
  vat_small_scale: vatSmallScale,
  vat_general: vatGeneral,
  cit_quarterly: citQuarterly,
  cit_annual: citAnnual,
}
export type TaxFilingFormType = keyof typeof kinds
export const returnKinds: Readonly<Record<TaxFilingFormType, ReturnKind<TaxFilingFormType>>> = kinds
export const returnTypes = keysOf(returnKinds)

export const TaxFilingFormTypeLabels = Object.fromEntries(
  returnTypes.map((type) => [type, returnKinds[type].label]),
) as Readonly<Record<TaxFilingFormType, string>>

/** What a company may have to file. Whose income is taxed as a person's has no return of a company's. */
export const formTypesFor = (filer: Filer): TaxFilingFormType[] =>
  returnTypes.filter((type) => {
    const { filing: key, except } = returnKinds[type]
    const filing = filingOf(key)
    const isAnothers = except !== undefined && filer.taxpayer_type === except
    return !isAnothers && filing !== undefined && concerns(filing, filer)
  })
