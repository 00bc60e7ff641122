import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { SheetFooter } from '#client/ui/sheet.tsx'
import { toCents } from '#domain/money.ts'
import { type SpecialDeduction, specialDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { SpecialDeductionTypeLabels } from '#domain/payroll/deductions/types.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { useEmployees } from '../staff/employees.ts'
import { DeductionStatusBadge, DeductionStatusLabels } from './deduction-status.tsx'
import { useDeleteSpecialDeduction, useExportSpecialDeductions, useSpecialDeductions } from './deductions.ts'
import { SpecialDeductionDialog } from './special-deduction-dialog.tsx'
import { StaffDeductions } from './staff-deductions.tsx'

const columns: Column<SpecialDeduction>[] = [
  { title: '扣除类型', value: ({ deduction_type }) => SpecialDeductionTypeLabels[deduction_type], width: 'w-36' },
  { title: '月度金额', value: ({ monthly_amount }) => monthly_amount, isAmount: true, width: 'w-28' },
  {
    title: '年度限额',
    value: ({ annual_limit }) => (toCents(annual_limit ?? '0') > 0n ? (annual_limit ?? '') : '0'),
    isAmount: true,
    isBlankAtZero: true,
    width: 'w-30',
  },
  { title: '生效期间', value: ({ start_date, end_date }) => `${start_date} 至 ${end_date ?? '长期'}`, width: 'w-48' },
  {
    title: '状态',
    width: 'w-20',
    value: ({ status }) => DeductionStatusLabels[status],
    show: (deduction) => <DeductionStatusBadge {...deduction} />,
  },
  { title: '备注', value: ({ remark }) => remark ?? '-', isQuiet: true, isWideOnly: true },
]

/** What employees deduct for family, home and study, by bare amounts. */
export default function SpecialDeductionTab() {
  return (
    <StaffDeductions
      staff={useEmployees()}
      here="payroll"
      note={
        <>
          这里只登记金额。填写子女、住房等信息请用
          <Link to="/settings/tax-deductions" className="text-primary underline underline-offset-4">
            详细登记
          </Link>
          ，同类扣除以其为准。
        </>
      }
      empty="请先在“员工档案”中添加员工。"
    >
      {(employee) => <DeductionsOf employee={employee} />}
    </StaffDeductions>
  )
}

function DeductionsOf({ employee }: { employee: Employee }) {
  const { may } = usePermissions()
  const list = useSpecialDeductions(employee.id)
  const exporting = useExportSpecialDeductions()
  const removal = useDeleteSpecialDeduction()
  const [open, setOpen] = useState<SpecialDeduction | 'new'>()
  const [removing, setRemoving] = useState<SpecialDeduction>()
  return (
    <>
      <Card className="mouse:@container shrink-0">
        <DataTable
          label="扣除项"
          what="专项附加扣除"
          list={{ ...list, data: list.data?.deductions }}
          columns={columns}
          currency="CNY"
          actionsWidth="w-12"
          keyOf={({ id }) => id}
          actions={
            may(specialDeductionsApi.update)
              ? (deduction) => (
                  <RowActs
                    of={SpecialDeductionTypeLabels[deduction.deduction_type]}
                    others={[
                      { label: '编辑', run: () => setOpen(deduction) },
                      { label: '删除', isRemoval: true, run: () => setRemoving(deduction) },
                    ]}
                  />
                )
              : undefined
          }
          empty="暂无扣除项"
        />
      </Card>
      <SheetFooter>
        {may(specialDeductionsApi.export) && (
          <Button
            type="button"
            variant="outline"
            disabled={!list.data?.deductions.length || exporting.isPending}
            onClick={() => exporting.mutate(employee)}
          >
            <DownloadSimpleIcon aria-hidden />
            导出申报表
          </Button>
        )}
        {may(specialDeductionsApi.create) && (
          <Button type="button" onClick={() => setOpen('new')}>
            <PlusIcon aria-hidden />
            新增扣除项
          </Button>
        )}
      </SheetFooter>
      {open && (
        <SpecialDeductionDialog
          employeeId={employee.id}
          deduction={open === 'new' ? undefined : newestOf(list.data?.deductions, open)}
          onClose={() => setOpen(undefined)}
        />
      )}
      {removing && (
        <ConfirmDialog
          title="确定要删除该扣除项吗？"
          action="删除"
          onConfirm={() => removal.mutateAsync({ params: { id: removing.id } })}
          onClose={() => setRemoving(undefined)}
        >
          删除后视同从未登记，未过账的工资会重新计算个税。如果只是不再享受，请编辑并填写结束日期。
        </ConfirmDialog>
      )}
    </>
  )
}
