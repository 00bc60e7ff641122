import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { type TaxPolicy, taxPoliciesApi } from '#domain/tax/api.ts'
import { smallScaleLevy, vatRatesIn } from '#domain/tax/vat-terms.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { effectiveVatRate } from '#domain/workspaces/vat.ts'

/** The rules in force for a kind of taxpayer; none until they have come. */
export function useVatPolicies(taxpayerType: string, isNeeded = true): readonly TaxPolicy[] {
  const query = { rate_type: 'vat', taxpayer_type: taxpayerType } as const
  const ways = { ...CachePolicies.LONG, enabled: isNeeded }
  const { data } = useRead('tax-policies', taxPoliciesApi.inForce, { query }, ways)
  return data?.policies ?? []
}

/** A company's usual rate, as a fraction. */
export function useVatRate(company: Pick<Workspace, 'taxpayer_type' | 'default_vat_rate'>): number {
  const type = company.taxpayer_type || 'small_scale'
  return effectiveVatRate(company, vatRatesIn(useVatPolicies(type), type))
}

/** What small companies pay in general: "征收率3%(优惠期1%)". */
export const useSmallScaleLevy = (isNeeded = true): string => smallScaleLevy(useVatPolicies('small_scale', isNeeded))
