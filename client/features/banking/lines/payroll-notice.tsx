/*
 * Tells how many bank lines look like wages, with a hint on what to do next. It renders nothing
 * while the candidates are loading, when reading them gave no data, or when there are none.
 */
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { useBankPayrollCandidates } from '../bank-data.ts'

/** Stands in the head of the list, so that it pushes no line down. */
export function PayrollNotice() {
  const candidates = useBankPayrollCandidates().data ?? []
  if (candidates.length === 0) return null
  // One candidate without an employee is enough for the hint to ask for employee records first.
  const isSomebodyMissing = candidates.some(({ payroll_match_status }) => payroll_match_status === 'needs_employee')
  return (
    <p role="status" className="flex items-center gap-1 text-sm text-warning">
      <WarningIcon aria-hidden weight="duotone" className="size-icon shrink-0" />
      发现 {candidates.length} 笔疑似工资流水
      <HelpTip label="疑似工资流水">
        {isSomebodyMissing
          ? '部分流水没有对应员工，请先添加员工档案，再回到这里确认关联。'
          : '系统已根据对手方姓名建议员工，请确认后再生成工资记录。'}
      </HelpTip>
    </p>
  )
}
