import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { JurisdictionFeatureNotice } from '#client/features/workspaces/index.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { sumOf, toCents } from '#domain/money.ts'
import { type EmployeeTaxDeduction, employeeTaxDeductionsApi } from '#domain/payroll/deductions/api.ts'
import { useEmployees } from '../staff/employees.ts'
import { DeductionCard, inYuan } from './deduction-card.tsx'
import { DeductionDialog } from './deduction-dialog.tsx'
import { useCancelEmployeeTaxDeduction, useEmployeeTaxDeductions } from './deductions.ts'
import { KeptElsewhere } from './kept-elsewhere.tsx'
import { StaffDeductions } from './staff-deductions.tsx'

export default function TaxDeductionSettings() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  const jurisdiction = jurisdictionOf(company)
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      {JurisdictionConfig[jurisdiction].supportsMainlandPayrollTax ? (
        <TaxDeductionSettingsPage key={company.id} />
      ) : (
        <JurisdictionFeatureNotice jurisdiction={jurisdiction} />
      )}
    </PageContainer>
  )
}

const spinner = <LoadingIndicator size="large" tone="muted" className="py-16" />

const about = '配置员工个人所得税六项专项附加扣除信息，自动集成到月度累计预扣法计算中。'

function TaxDeductionSettingsPage() {
  const staff = useEmployees('active')
  const [only, ...others] = staff.data ?? []
  if (only && others.length === 0)
    return (
      <>
        <div>
          <h2 className="font-semibold text-base">专项附加扣除管理</h2>
          <p className="text-muted-foreground text-sm">{about}</p>
        </div>
        <KeptElsewhere employeeId={only.id} here="settings" />
        <DeductionsOf employeeId={only.id} />
      </>
    )
  return (
    <StaffDeductions
      staff={staff}
      here="settings"
      note={about}
      empty="请先在薪酬个税中添加员工信息，然后再配置专项附加扣除。"
    >
      {({ id }) => <DeductionsOf employeeId={id} />}
    </StaffDeductions>
  )
}

function DeductionsOf({ employeeId }: { employeeId: string }) {
  const list = useEmployeeTaxDeductions(employeeId)
  return (
    <ListState list={list} what="专项附加扣除" loading={spinner}>
      {({ deductions }) => <Deductions employeeId={employeeId} deductions={deductions} />}
    </ListState>
  )
}

interface DeductionsProps {
  employeeId: string
  deductions: readonly EmployeeTaxDeduction[]
}

const grid = 'grid grid-cols-1 gap-3 @lg:grid-cols-2 @4xl:grid-cols-3'

function Deductions({ employeeId, deductions }: DeductionsProps) {
  const { may } = usePermissions()
  const cancellation = useCancelEmployeeTaxDeduction()
  const [open, setOpen] = useState<EmployeeTaxDeduction | 'new'>()
  const [cancelling, setCancelling] = useState<EmployeeTaxDeduction>()
  const isPast = ({ status }: EmployeeTaxDeduction) => status === 'expired' || status === 'cancelled'
  const active = deductions.filter((deduction) => !isPast(deduction))
  const past = deductions.filter(isPast)
  const canManage = may(employeeTaxDeductionsApi.update)
  return (
    <div className="@container grid grid-cols-1 gap-3">
      <Card className="flex flex-wrap items-center gap-x-6 gap-y-2 px-card py-3">
        <div>
          <h3 className="font-semibold">扣除汇总</h3>
          <p className="text-muted-foreground text-xs">当前有效的专项附加扣除合计</p>
        </div>
        <div>
          <p className="font-semibold text-lg tabular-nums">
            {inYuan(sumOf(active.map(({ monthly_amount }) => toCents(monthly_amount))))} 元/月
          </p>
          <p className="text-muted-foreground text-xs">{active.length} 项有效扣除</p>
        </div>
        {may(employeeTaxDeductionsApi.create) && (
          <Button type="button" className="ml-auto" onClick={() => setOpen('new')}>
            <PlusIcon aria-hidden />
            添加扣除项
          </Button>
        )}
      </Card>
      {active.length === 0 ? (
        <Card className="px-card py-10 text-center text-muted-foreground text-sm">
          该员工暂无有效的专项附加扣除项。点击上方按钮添加。
        </Card>
      ) : (
        <div className={grid}>
          {active.map((deduction) => (
            <DeductionCard
              key={deduction.id}
              deduction={deduction}
              {...(canManage && { onEdit: () => setOpen(deduction), onCancel: () => setCancelling(deduction) })}
            />
          ))}
        </div>
      )}
      {past.length > 0 && (
        <>
          <h3 className="mt-2 font-semibold text-muted-foreground text-sm">已失效的扣除项</h3>
          <div className={grid}>
            {past.map((deduction) => (
              <DeductionCard key={deduction.id} deduction={deduction} />
            ))}
          </div>
        </>
      )}
      {open && (
        <DeductionDialog
          employeeId={employeeId}
          deduction={open === 'new' ? undefined : newestOf(deductions, open)}
          onClose={() => setOpen(undefined)}
        />
      )}
      {cancelling && (
        <ConfirmDialog
          title="确认取消此扣除项？"
          action="确认取消"
          cancel="返回"
          onConfirm={() => cancellation.mutateAsync({ params: { id: cancelling.id } })}
          onClose={() => setCancelling(undefined)}
        >
          取消后该扣除项将不再参与月度个税计算。此操作不可撤销。
        </ConfirmDialog>
      )}
    </div>
  )
}
