import { CachePolicies, forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { statementsApi } from '#domain/ledgers/statements/api.ts'

/** All statements of a period at once, so that a change between them needs no wait. */
export function useStatements(periodId: string, { hasEquityChanges }: { hasEquityChanges: boolean }) {
  const question = { body: { p_workspace_id: useWorkspaceId(), p_period_id: periodId } }
  const ways = { ...CachePolicies.SHORT, ...forgetPrevious, refetchOnWindowFocus: true, enabled: periodId !== '' }
  return {
    balanceSheet: useRead('balance_sheet', statementsApi.balanceSheet, question, ways),
    incomeStatement: useRead('income_statement', statementsApi.incomeStatement, question, ways),
    cashFlow: useRead('cash_flow_statement', statementsApi.cashFlowStatement, question, ways),
    equityChanges: useRead('equity_changes', statementsApi.equityChanges, question, {
      ...ways,
      enabled: ways.enabled && hasEquityChanges,
    }),
    ratios: useRead('financial_ratios', statementsApi.ratios, question, ways),
  }
}

export type Statements = ReturnType<typeof useStatements>
