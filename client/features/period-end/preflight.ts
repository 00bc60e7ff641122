import { useSearchParams } from 'react-router'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { closingApi } from '#domain/period/api.ts'
import type { ClosePreflight } from '#domain/period/closing.ts'
import { buildPeriodEndTasks, filingCycleOf, type PeriodEndTask } from '#domain/period/tasks.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** What others do to the books counts too, so it is asked anew whenever the page comes to the front. An address may name a period. */
export function useClosePreflight() {
  const named = useSearchParams()[0].get('periodId')
  const input = named ? { query: { period_id: named } } : undefined
  return useRead('close-preflight', closingApi.preflight, input, { staleTime: 0, ...forgetPrevious })
}

export const tasksOf = (company: Workspace, { tasks }: ClosePreflight): PeriodEndTask[] =>
  buildPeriodEndTasks(
    {
      cycle: filingCycleOf(company.tax_filing_period),
      taxpayerType: company.taxpayer_type,
      jurisdiction: company.jurisdiction_profile.jurisdiction,
    },
    tasks,
  )
