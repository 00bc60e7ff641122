import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import type { Day } from '#domain/dates.ts'
import { type TaxPolicy, taxPoliciesApi } from '#domain/tax/api.ts'
import { generalRates, invoiceRates, smallScaleLevy, vatRatesIn } from '#domain/tax/vat-terms.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { effectiveVatRate } from '#domain/workspaces/vat.ts'

/** The rules in force for a kind of taxpayer, today or on a day; none until they have come. */
export function useVatPolicies(taxpayerType?: string, isNeeded = true, day?: Day): readonly TaxPolicy[] {
  const query = { rate_type: 'vat', taxpayer_type: taxpayerType, day } as const
  const ways = { ...CachePolicies.LONG, enabled: isNeeded }
  const { data } = useRead('tax-policies', taxPoliciesApi.inForce, { query }, ways)
  return data?.policies ?? []
}

/** A company's usual rate, as a fraction. */
export function useVatRate(company: Pick<Workspace, 'taxpayer_type' | 'default_vat_rate'>): number {
  const type = company.taxpayer_type || 'small_scale'
  return effectiveVatRate(company, vatRatesIn(useVatPolicies(type), type))
}

/** What may stand on an invoice of a day. */
export const useInvoiceRates = (day: Day | undefined) => invoiceRates(useVatPolicies(undefined, true, day))

/** What general taxpayers pay: "13%/9%/6%". */
export const useGeneralRates = (isNeeded = true): string => generalRates(useVatPolicies('general', isNeeded))

/** What small companies pay in general: "征收率3%(优惠期1%)". */
export const useSmallScaleLevy = (isNeeded = true): string => smallScaleLevy(useVatPolicies('small_scale', isNeeded))
