/*
 * Asks for a report and holds the one that came last, along with the names of the report types.
 */
import { useState } from 'react'
import { useWrite } from '#client/core/query/use-write.ts'
import type { CallInput } from '#client/core/request/call.ts'
import {
  type ReconciliationReport,
  type ReconciliationReportType,
  reconciliationReportsApi,
} from '#domain/banking/settlement/api.ts'

export const ReportLabels: Readonly<Record<ReconciliationReportType, string>> = {
  input_invoice_reconciliation: '进项发票对账表',
  unpaid_invoices: '未付款发票清单',
  personal_advance_analysis: '个人垫付分析',
  supplier_payment_summary: '供应商付款汇总',
}

/** The latest report. It goes when the next one is asked for, so that none stands under the wrong days. */
export function useReconciliationReports() {
  // Undefined before the first report, during a run and after a failed one; isLoading tells a run
  // from the other two.
  const [data, setData] = useState<ReconciliationReport>()
  const { mutate, isPending } = useWrite(reconciliationReportsApi.generate, {
    action: '生成报告',
    // Named after the type in the answer, as the page's choice may have changed meanwhile.
    done: ({ report_type }) => `${ReportLabels[report_type]}生成成功`,
    onDone: setData,
  })
  return {
    data,
    isLoading: isPending,
    generateReport: (body: CallInput<typeof reconciliationReportsApi.generate>['body']) => {
      // Has to come before the request, or the old report would stay up during the run.
      setData(undefined)
      mutate({ body })
    },
  }
}
