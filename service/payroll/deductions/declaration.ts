/*
 * Builds the workbook in which an employee declares their special deductions. The rows of both
 * sources are read, narrowed to those active today and merged by type, then laid out between a
 * heading and a line for the signature. The export is recorded once the file is built and before
 * it is answered.
 */
import { accountingDay } from '#domain/dates.ts'
import { maskIdCardNo } from '#domain/id-number.ts'
import { toCents } from '#domain/money.ts'
import type { specialDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { EmployeeTaxDeductionTypeLabels } from '#domain/payroll/deductions/types.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { tableWorkbook, workbookAnswer } from '../../core/http/workbooks.ts'
import { notFound } from '../../core/refusal.ts'
import { mainlandCompany } from '../../tax/index.ts'
import { seesPayroll } from '../access.ts'
import { type DeductionRow, detailed, keptDeduction, staffOf } from '../tax-year/index.ts'
import { listDeductions, statusOf } from './stored.ts'

/**
 * The order of these titles is the order of the six values in each row below.
 */
const columns = [
  { title: '扣除类型', width: 22 },
  { title: '月度金额（元）', width: 16 },
  { title: '年度限额（元）', width: 16 },
  { title: '开始日期', width: 13 },
  { title: '结束日期', width: 13 },
  { title: '备注', width: 36 },
]

/** What somebody declares to their employer, to be signed and kept. */
export async function exportDeclaration({
  db,
  member,
  query,
  now,
  record,
}: CallOf<typeof specialDeductionsApi.export>) {
  const { employee_id: employeeId } = query
  const company = await mainlandCompany(db)
  const employee = (await staffOf(db, [employeeId])).get(employeeId)
  if (!employee) throw notFound('员工档案')
  const today = accountingDay(now)
  const isActive = (row: DeductionRow) => statusOf(row, today) === 'active'
  const told = (await listDeductions(db, member, 'settings', employeeId)).filter(isActive)
  const bare = (await listDeductions(db, member, 'payroll', employeeId)).filter(isActive)
  // What was told in detail comes before a bare amount of its type, as it does in the tax.
  const types = new Set(told.map((row) => keptDeduction(row).type))
  // Types are compared as keptDeduction names them, because the two screens spell some
  // differently. An elderly_support of 3000 told in detail drops a bare one of 1500, while a bare
  // child_education stays if no children were told of.
  const kept = [...told, ...bare.filter((row) => !types.has(keptDeduction(row).type))]
  // Whoever doesn't see the payroll gets the number masked. A missing number is passed through and
  // ends up as an empty text in the heading.
  const number = seesPayroll(member) ? employee.idCardNo : employee.idCardNo && maskIdCardNo(employee.idCardNo)
  const file = await tableWorkbook([
    {
      sheet: '专项附加扣除信息表',
      above: [
        '个人所得税专项附加扣除信息表',
        `纳税人姓名：${employee.name}　　${employee.idCardType}：${number ?? ''}`,
        `扣缴义务人：${company.legalName ?? company.name}　　填报日期：${today}`,
      ],
      columns,
      rows: kept.map((row) => {
        const { type, monthly, start, end } = keptDeduction(row)
        const { annual_amount: ofYear } = detailed(row).details
        // The row's own limit wins, even one of zero, as only null falls through to the yearly
        // amount in the details. With neither, the cell gets null.
        const limit = row.annualLimit ?? (ofYear ? toCents(ofYear) : null)
        return [EmployeeTaxDeductionTypeLabels[type], monthly, limit, start, end ?? '长期', row.remark]
      }),
      below: ['', '纳税人签字：　　　　　　　　　　日期：　　　　年　　月　　日'],
    },
  ])
  record({ action: 'export', entityType: 'tax_deduction', entityDescription: employee.name })
  return workbookAnswer(`专项附加扣除信息表_${employee.name}_${today}.xlsx`, file)
}
