import { type Cents, toDecimal } from '#domain/money.ts'
import type { FactsFor } from '#domain/tax/facts.ts'
import { effectiveVatRate } from '#domain/workspaces/vat.ts'
import type { Db } from '../core/database/database.ts'
import type { MainlandCompany } from './company.ts'
import { zoneFactsOf } from './zones.ts'

/* What the conditions of tax rules ask for, in yuan and in their own names. */

const inYuan = (amount: Cents): number => Number(toDecimal(amount))

/** What a general taxpayer sells, told by the rate at which it usually does. */
const categories = new Map<number, FactsFor<'vat'>['category']>([
  [0.13, 'goods'],
  [0.09, 'transport'],
  [0.06, 'service'],
  [0, 'export'],
])

/** The sales are those of the whole period, whose limit counts by the month. */
export const vatFacts = (
  { defaultVatRate }: Pick<MainlandCompany, 'defaultVatRate'>,
  { taxpayerType, sales, months }: { taxpayerType: 'general' | 'small_scale'; sales: Cents; months: number },
): FactsFor<'vat'> => ({
  taxpayer_type: taxpayerType,
  category: categories.get(effectiveVatRate({ taxpayer_type: taxpayerType, default_vat_rate: defaultVatRate })),
  monthly_sales: inYuan(sales) / months,
})

export const incomeTaxFacts = async (
  db: Db,
  company: Pick<MainlandCompany, 'id'>,
  { income, employees, totalAssets }: { income: Cents; employees: number; totalAssets: Cents },
): Promise<FactsFor<'income_tax'>> => ({
  taxable_income: inYuan(income),
  employees,
  total_assets: inYuan(totalAssets),
  ...(await zoneFactsOf(db, company.id)),
})
