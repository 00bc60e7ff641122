import { taxBureauAt } from '#domain/tax/corrections/authority.ts'
import type { MainlandCompany } from '../company.ts'

/** With whom the return is filed; empty only where neither the office nor a place is known any more. */
export const authorityOf = ({ taxAuthority, taxLocation }: MainlandCompany): string =>
  taxAuthority || taxBureauAt(taxLocation?.tax_location_administrative_division_code ?? '') || ''
