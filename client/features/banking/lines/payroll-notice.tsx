import { WarningBar } from '#client/ui/alert.tsx'
import { useBankPayrollCandidates } from '../bank-data.ts'

export function PayrollNotice() {
  const candidates = useBankPayrollCandidates().data ?? []
  if (candidates.length === 0) return null
  const isSomebodyMissing = candidates.some(({ payroll_match_status }) => payroll_match_status === 'needs_employee')
  return (
    <WarningBar
      title={`发现 ${candidates.length} 笔疑似工资流水`}
      text={
        isSomebodyMissing
          ? '部分流水没有对应员工，请先添加员工档案，再回到这里确认关联。'
          : '系统已根据对手方姓名建议员工，请确认后再生成工资记录。'
      }
    />
  )
}
