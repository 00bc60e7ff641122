import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { researchExpensesApi, taxLossesApi } from '#domain/tax/deductions/api.ts'

const losses = 'tax-loss-carryforward'
const research = 'rd-expense-deductions'
const researchSummary = 'rd-expense-summary'
/** What they lower. */
const returns = ['tax-annual-report']

export const useTaxLossCarryforwards = () => useRead(losses, taxLossesApi.list)

export const useCreateTaxLossCarryforward = () =>
  useWrite(taxLossesApi.create, { action: '新增亏损记录', done: '亏损记录已创建', refreshes: [losses, ...returns] })

export const useDeleteTaxLossCarryforward = () =>
  useWrite(taxLossesApi.remove, { action: '删除亏损记录', done: '亏损记录已删除', refreshes: [losses, ...returns] })

export const useRdExpenseDeductions = (year: number) => useRead(research, researchExpensesApi.list, { query: { year } })

export const useRdExpenseSummary = (year: number) =>
  useRead(researchSummary, researchExpensesApi.summary, { params: { year: String(year) } })

export const useCreateRdExpenseDeduction = () =>
  useWrite(researchExpensesApi.create, {
    action: '新增研发费用记录',
    done: '研发费用记录已创建',
    refreshes: [research, researchSummary],
  })

export const useDeleteRdExpenseDeduction = () =>
  useWrite(researchExpensesApi.remove, {
    action: '删除研发费用记录',
    done: '研发费用记录已删除',
    refreshes: [research, researchSummary, ...returns],
  })

export const useConfirmRdExpenseDeduction = () =>
  useWrite(researchExpensesApi.confirm, {
    action: '确认研发费用记录',
    done: '研发费用记录已确认',
    refreshes: [research, researchSummary, ...returns],
  })
