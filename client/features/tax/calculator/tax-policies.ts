import { useRead } from '#client/core/query/use-read.ts'
import type { Day } from '#domain/dates.ts'
import { taxPoliciesApi } from '#domain/tax/api.ts'

/** The rules by which a period that ends on a day is calculated; none until they have come. */
export function useTaxPolicies(rate_type: 'vat' | 'income_tax', day: Day) {
  const list = useRead('tax-policies', taxPoliciesApi.inForce, { query: { rate_type, day } })
  return { list, policies: list.data?.policies ?? [] }
}
