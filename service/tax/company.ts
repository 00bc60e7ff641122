import { accessDenialMessage } from '#domain/access-denials.ts'
import type { Day } from '#domain/dates.ts'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { TaxContext } from '#domain/tax/calculations/api.ts'
import { companyJurisdiction } from '../core/companies/jurisdiction.ts'
import type { Db } from '../core/database/database.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { listZones } from './zones.ts'

/** The company of the transaction, which pays its taxes on the mainland; others are told what is made for it alone. */
export async function mainlandCompany(db: Db, rules = '税务规则') {
  const [company] = await db.select().from(workspaces)
  if (!company) throw notFound('工作区')
  if (company.jurisdictionProfile.jurisdiction === 'CN') return company
  throw refuse(409, 'JURISDICTION_TAX_MISMATCH', `当前工作区不适用中国内地${rules}，请切换到中国内地的工作区`)
}
export type MainlandCompany = Awaited<ReturnType<typeof mainlandCompany>>

/** Refuses companies from elsewhere: Hong Kong, Macau and the United States have pages and records of their own. */
export async function checkJurisdiction(db: Db, jurisdiction: JurisdictionCode): Promise<void> {
  if ((await companyJurisdiction(db)) === jurisdiction) return
  const reason = 'SITE_JURISDICTION_MISMATCH'
  throw refuse(403, reason, accessDenialMessage(reason), { reason_code: reason })
}

/** Where the company pays, once its people have confirmed it: local rules depend on it. */
export async function taxContextOf(db: Db, { id, taxLocation }: MainlandCompany, day: Day): Promise<TaxContext> {
  if (!taxLocation?.tax_location_label)
    throw refuse(409, 'TAX_LOCATION_PROFILE_MISSING', '尚未识别到税务所在地，请先填写注册地址或统一社会信用代码')
  if (taxLocation.tax_location_confirmation_status !== 'confirmed')
    throw refuse(409, 'TAX_LOCATION_CONFIRMATION_REQUIRED', '请先确认税务所在地，再计算税额')
  const zones = await listZones(db, id, day)
  return {
    location_label: taxLocation.tax_location_label,
    as_of_date: day,
    eligible_special_zone_codes: zones
      .filter(({ evaluation }) => evaluation.status === 'eligible')
      .map(({ zone_code }) => zone_code),
  }
}
