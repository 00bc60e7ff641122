import { bookFamilies, payFamilies } from '#client/core/books.ts'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { showWarning } from '#client/core/errors/report.ts'
import { useTableImport } from '#client/core/files/use-table-import.ts'
import { firstReasons, forAll, tellTally } from '#client/core/query/for-all.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { addMonths, monthOf } from '#domain/dates.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { type PayrollRecord, payrollRecordsApi, type RefusedWage } from '#domain/payroll/wages/api.ts'
import { wagesIn } from '#domain/payroll/wages/file.ts'

/** Without a month, those of all months. */
export const usePayrollRecords = (period: string) =>
  useRead('payroll-records', payrollRecordsApi.list, { query: period ? { period } : {} }, forgetPrevious)

/** What it would mean to pay these drafts, on the usual day or the one that is chosen. */
export const useWagePayment = (body: CallInput<typeof payrollRecordsApi.payment>['body']) =>
  useRead('payroll-records', payrollRecordsApi.payment, { body })

/** Gives the wages of the month before, to go on from. */
export const useLastWages = (period: string, take: (records: readonly PayrollRecord[]) => void) =>
  useWork(
    () => {
      const before = monthOf(addMonths(`${period}-01`, -1))
      return call(payrollRecordsApi.list, { query: { period: before } })
    },
    { action: '填入上月工资', onDone: ({ records }) => take(records) },
  )

const reasonOf = ({ employee_name, reason }: RefusedWage): string => `${employee_name}：${reason}`

export const useBatchCreatePayrollRecords = () =>
  useWrite(payrollRecordsApi.createAll, {
    action: '批量创建工资单',
    refreshes: payFamilies,
    done: ({ total_created, total_failed, failures }) => {
      if (total_failed === 0) return `已批量创建 ${total_created} 条工资单`
      showWarning(`批量创建：成功 ${total_created} 条，失败 ${total_failed} 条`, {
        description: firstReasons(failures.map(reasonOf)),
        duration: 10_000,
      })
      return undefined
    },
  })

export const usePostPayrollRecords = () =>
  useWrite(payrollRecordsApi.post, {
    action: '过账工资单',
    done: ({ posted_count }) => `已过账 ${posted_count} 条，凭证已生成`,
    refreshes: bookFamilies,
  })

export const useVoidPayrollRecord = () =>
  useWrite(payrollRecordsApi.void, { action: '作废工资单', done: '工资单已作废', refreshes: payFamilies })

export const useDeletePayrollRecord = () =>
  useWrite(payrollRecordsApi.remove, { action: '删除工资单', done: '已删除', refreshes: payFamilies })

export const useDeletePayrollRecords = () =>
  useWork(
    async (records: readonly PayrollRecord[]) => {
      const action = '批量删除工资单'
      const remove = ({ id }: PayrollRecord) => call(payrollRecordsApi.remove, { params: { id } })
      const nameOf = ({ employee_name }: PayrollRecord) => employee_name
      const tally = await forAll(records, remove, { action, nameOf, refreshes: payFamilies })
      tellTally(action, tally, `已删除 ${tally.succeeded} 条工资单`)
    },
    { action: '批量删除工资单' },
  )

/** Whoever can be paid in the month is found by name and number. */
export const useImportPayrollRecords = (period: string, payable: readonly Employee[]) =>
  useTableImport({
    action: '导入工资单',
    rowsIn: (file) => wagesIn(file, payable),
    send: async (items) => {
      const { total_created: created, failures } = await call(payrollRecordsApi.createAll, { body: { period, items } })
      return { created, failures }
    },
    refreshes: payFamilies,
  })
