import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { useOffboardEmployees } from './employees.ts'

interface OffboardDialogProps {
  leaving: readonly Employee[]
  onClose: () => void
}

export function OffboardDialog({ leaving, onClose }: OffboardDialogProps) {
  const offboarding = useOffboardEmployees()
  const names = leaving.map(({ name }) => name).join('、')
  return (
    <ConfirmDialog
      title="办理离职"
      action="办理离职"
      busy="正在办理"
      onConfirm={() => offboarding.mutateAsync(leaving)}
      onClose={onClose}
    >
      {leaving.length === 1 ? (
        <p>确定为 {names} 办理离职？</p>
      ) : (
        <>
          <p>确定为以下 {leaving.length} 名在职员工办理离职？</p>
          <p className="mt-2 max-h-40 overflow-y-auto">{names}</p>
        </>
      )}
      <p className="mt-3">系统会保留历史工资单，并将离职日期记录为今天。</p>
    </ConfirmDialog>
  )
}
