import { Regions } from '../../regions/index.ts'
import type { StoredTaxLocation } from '../../workspaces/record.ts'

/** Cities whose taxes are no matter of their province. */
const ownBureaus: Readonly<Record<string, string>> = {
  2102: '大连市',
  3302: '宁波市',
  3502: '厦门市',
  3702: '青岛市',
  4403: '深圳市',
}

/** The tax bureau over a place, by its division code; undefined for a place on no list. */
export function taxBureauAt(divisionCode: string): string | undefined {
  const province = Regions.find(
    ({ level, usccPrefix }) => level === 'province' && usccPrefix === divisionCode.slice(0, 2),
  )
  const name = ownBureaus[divisionCode.slice(0, 4)] ?? province?.label
  return name && `国家税务总局${name}税务局`
}

interface TaxedCompany {
  taxAuthority: string | null
  taxLocation: StoredTaxLocation | null
}

/** With whom the return is filed; empty only where neither the office nor a place is known any more. */
export const authorityOf = ({ taxAuthority, taxLocation }: TaxedCompany): string =>
  taxAuthority || taxBureauAt(taxLocation?.tax_location_administrative_division_code ?? '') || ''
