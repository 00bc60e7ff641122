import { accountingDay, type Day } from '#domain/dates.ts'
import type { CompanyKind } from '#domain/legal/questions/knowledge.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'

export interface AskingCompany {
  /** Whose law counts: the code of its city or province, else of its country. */
  place: string
  kind: CompanyKind
  today: Day
}

export async function askingCompany(db: Db, now: Date): Promise<AskingCompany> {
  const [company] = await db.select().from(workspaces)
  if (!company) throw new Error('a question without a company')
  const { jurisdiction } = company.jurisdictionProfile
  return {
    place: company.taxLocation?.policy_jurisdiction_code ?? jurisdiction,
    kind: {
      taxpayer_type: company.taxpayerType,
      entity_type: company.entityType,
      accounting_standard: company.accountingStandard,
      tax_filing_period: company.taxFilingPeriod,
    },
    today: accountingDay(now, jurisdiction),
  }
}
