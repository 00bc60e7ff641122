import type { JurisdictionProfile } from '#domain/jurisdictions/index.ts'

/** Stands once in the file; the units of the fields stand with each company. */
export const amountsExplained =
  '“分”为币种主单位的百分之一；units 未列出的金额为带小数的主单位金额。币种见同一条记录，未写明的为账簿币种。'

/** Whole numbers of the database that count something else than money. */
const countsOtherThings = /size|token|milliseconds/

interface Counted {
  name: string
  /** The columns with large whole numbers. */
  counted: readonly string[]
}

/** In what each field with money is told, by table. */
export function unitsOf(
  tables: readonly Counted[],
  { jurisdiction, functional_currency: currency }: JurisdictionProfile,
): Record<string, Record<string, string>> {
  const inCents = tables.flatMap(({ name, counted }) => {
    const columns = counted.filter((column) => !countsOtherThings.test(column))
    return columns.length > 0 ? [[name, Object.fromEntries(columns.map((column) => [column, '分']))] as const] : []
  })
  return {
    workspace: {
      registered_capital: jurisdiction === 'CN' ? '万元人民币' : currency,
      total_assets: currency,
      annual_revenue12m: currency,
    },
    ...Object.fromEntries(inCents),
    us_tax_profiles: { related_party_transactions: 'USD' },
  }
}
