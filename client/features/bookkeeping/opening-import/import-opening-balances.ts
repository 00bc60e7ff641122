import { useWork } from '#client/core/query/use-write.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { periodFamilies } from '#client/features/period/index.ts'
import { toast } from '#client/ui/toaster.tsx'
import type { Day } from '#domain/dates.ts'
import { openingBalancesApi } from '#domain/ledgers/api.ts'
import type { OpeningBalanceImportRow } from '#domain/ledgers/opening-import.ts'

interface OpeningBalanceImport {
  workspaceId: string
  year: number
  month: number
  /** Without it, the last day of the month. */
  asOfDate?: Day
  balances: readonly OpeningBalanceImportRow[]
  /** The accounts that the chart lacks have been looked through. */
  opensAccounts: boolean
}

/**
 * Puts the balances in the place of all that the company has, and may open its first year. Answers without success where
 * the chart lacks accounts that can be opened.
 */
export const useImportOpeningBalances = () =>
  useWork(
    async ({ workspaceId, year, month, asOfDate, balances, opensAccounts }: OpeningBalanceImport) => {
      const result = await call(openingBalancesApi.import, {
        body: {
          p_workspace_id: workspaceId,
          p_year: year,
          p_month: month,
          p_as_of_date: asOfDate,
          p_balances: [...balances],
          ...(opensAccounts && { p_open_accounts: true }),
        },
      })
      if (!result.success && !result.new_accounts?.length) throw notPossible(result.error || '导入失败')
      return result
    },
    {
      action: '导入期初余额',
      onDone: ({ success, lines_created }) =>
        success && toast(`成功导入${lines_created}条期初余额记录`, { variant: 'success', duration: 5000 }),
      refreshes: [...periodFamilies, 'accounts'],
    },
  )
