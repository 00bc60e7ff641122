import { payFamilies } from '#client/core/books.ts'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { employeeTaxDeductionsApi, specialDeductionsApi } from '#domain/payroll/deductions/api.ts'

const detailed = 'employee-tax-deductions'
const special = 'special-deductions'
/** The staff register tells what is in force. */
const changed = ['employees', ...payFamilies]

/** What wages of this month deduct, wherever it was told. */
export const useDeductionsInForce = () => useRead('deductions-in-force', employeeTaxDeductionsApi.inForce)

export const useEmployeeTaxDeductions = (employeeId: string) =>
  useRead(detailed, employeeTaxDeductionsApi.list, { query: { employee_id: employeeId } }, forgetPrevious)

export const useCreateEmployeeTaxDeduction = () =>
  useWrite(employeeTaxDeductionsApi.create, {
    action: '添加扣除项',
    done: '专项附加扣除已添加',
    refreshes: [detailed, ...changed],
  })

export const useUpdateEmployeeTaxDeduction = () =>
  useWrite(employeeTaxDeductionsApi.update, {
    action: '保存扣除项',
    done: '扣除项已更新',
    refreshes: [detailed, ...changed],
  })

export const useCancelEmployeeTaxDeduction = () =>
  useWrite(employeeTaxDeductionsApi.cancel, {
    action: '取消扣除项',
    done: '扣除项已取消',
    refreshes: [detailed, ...changed],
  })

export const useSpecialDeductions = (employeeId: string) =>
  useRead(special, specialDeductionsApi.list, { query: { employee_id: employeeId, status: 'active' } }, forgetPrevious)

export const useCreateSpecialDeduction = () =>
  useWrite(specialDeductionsApi.create, { action: '新增扣除项', done: '创建成功', refreshes: [special, ...changed] })

export const useUpdateSpecialDeduction = () =>
  useWrite(specialDeductionsApi.update, { action: '更新扣除项', done: '更新成功', refreshes: [special, ...changed] })

export const useDeleteSpecialDeduction = () =>
  useWrite(specialDeductionsApi.remove, { action: '删除扣除项', done: '删除成功', refreshes: [special, ...changed] })

export function useExportSpecialDeductions() {
  const today = useToday()
  return useWork(
    async ({ id, name }: { id: string; name: string }) => {
      const answer = await call(specialDeductionsApi.export, { query: { employee_id: id } })
      downloadBlob(await answer.blob(), `专项附加扣除信息表_${name}_${today}.xlsx`)
    },
    { action: '导出申报表', done: '导出成功' },
  )
}
