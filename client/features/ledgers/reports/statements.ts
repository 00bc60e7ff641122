import { CachePolicies } from '#client/core/query/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { statements } from '#domain/ledgers/statements/api.ts'

const fresh = { ...CachePolicies.SHORT, refetchOnWindowFocus: true }

/** The figures of the period before don't stand under the name of the next. */
const ofThisPeriod = <Data>({
  data,
  isPlaceholderData,
  error,
  refetch,
}: Asked<Data> & { isPlaceholderData: boolean }) => ({
  data: isPlaceholderData ? undefined : data,
  error,
  refetch,
})

/** All statements of a period at once, so that a change between them needs no wait. */
export function useStatements(periodId: string, { hasEquityChanges }: { hasEquityChanges: boolean }) {
  const question = { body: { p_workspace_id: useWorkspaceId(), p_period_id: periodId } }
  const ways = { ...fresh, enabled: periodId !== '' }
  return {
    balanceSheet: ofThisPeriod(useRead('balance_sheet', statements.balanceSheet, question, ways)),
    incomeStatement: ofThisPeriod(useRead('income_statement', statements.incomeStatement, question, ways)),
    cashFlow: ofThisPeriod(useRead('cash_flow_statement', statements.cashFlowStatement, question, ways)),
    equityChanges: ofThisPeriod(
      useRead('equity_changes', statements.equityChanges, question, {
        ...ways,
        enabled: ways.enabled && hasEquityChanges,
      }),
    ),
    ratios: ofThisPeriod(useRead('financial_ratios', statements.ratios, question, ways)),
  }
}

export type Statements = ReturnType<typeof useStatements>
