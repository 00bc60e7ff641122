import { CachePolicies, forgetPrevious, queryClient } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { type ReconciliationRecord, reconciliationRecordsApi } from '#domain/banking/reconciliation/api.ts'

export interface ReconciliationWish {
  bankAccountId: string
  startDate: string
  endDate: string
  /** A decimal, as the bank's own statement says. */
  bankStatementBalance: string
}

/** Nothing is asked until there is a wish. */
export const useReconciliationStatement = (wish: ReconciliationWish | null) =>
  useRead(
    'reconciliation-statement',
    reconciliationRecordsApi.statement,
    {
      params: { account: wish?.bankAccountId ?? '' },
      query: {
        start_date: wish?.startDate ?? '',
        end_date: wish?.endDate ?? '',
        bank_statement_balance: wish?.bankStatementBalance ?? '',
      },
    },
    // A proof is of now: somebody else may have matched or booked since it was last asked for.
    { ...CachePolicies.REALTIME, ...forgetPrevious, enabled: wish !== null },
  )

const refreshes = ['reconciliation-records', 'dashboard-kpis', 'close-preflight']

/** When the books have changed since, the statement on the screen is worked out again. */
export const useSaveReconciliation = () =>
  useWrite(reconciliationRecordsApi.save, {
    action: '保存调节记录',
    done: '调节记录已保存',
    refreshes: [...refreshes, 'reconciliation-statement'],
  })

export const useReconciliationRecords = () => useRead('reconciliation-records', reconciliationRecordsApi.list)

export const useReconciliationDetails = (id: string) =>
  useRead('reconciliation-details', reconciliationRecordsApi.one, { params: { id } }, forgetPrevious)

export const useDeleteReconciliation = () =>
  useWrite(reconciliationRecordsApi.remove, {
    action: '删除对账记录',
    done: '对账记录已删除',
    refreshes,
    onDone: ({ id: removed }) =>
      queryClient.setQueriesData<ReconciliationRecord[]>({ queryKey: ['reconciliation-records'] }, (list) =>
        Array.isArray(list) ? list.filter(({ id }) => id !== removed) : list,
      ),
  })
