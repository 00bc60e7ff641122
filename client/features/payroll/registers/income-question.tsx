import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { IncomeEntry } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { useDeleteIncome, useVoidLaborFee } from './entries.ts'
import type { IncomeAct } from './income-row.tsx'
import { PostingDialog } from './posting-dialog.tsx'
import { payeeOf } from './texts.ts'

interface IncomeQuestionProps {
  register: IncomeRegister
  act: Exclude<IncomeAct, 'edit'>
  entry: IncomeEntry
  onClose: () => void
}

/** Asks before anything that can't be taken back by a press. */
export function IncomeQuestion({ register, act, entry, onClose }: IncomeQuestionProps) {
  const removal = useDeleteIncome(register)
  const cancelling = useDeleteIncome(register, '扣除已取消')
  const voiding = useVoidLaborFee()
  const params = { id: entry.id }
  const record = `${payeeOf(register, entry)} 的${register.texts.entry}记录`
  if (act === 'post') return <PostingDialog register={register} entry={entry} onClose={onClose} />
  if (act === 'void')
    return (
      <ConfirmDialog
        title="作废这条记录？"
        action="作废"
        onConfirm={() => voiding.mutateAsync({ params })}
        onClose={onClose}
      >
        {record}作废后不再计税，也不能恢复。
      </ConfirmDialog>
    )
  if (act === 'cancel')
    return (
      <ConfirmDialog
        title="取消这条扣除？"
        action="取消扣除"
        cancel="返回"
        onConfirm={() => cancelling.mutateAsync({ params })}
        onClose={onClose}
      >
        {record}不再减少个税。未过账的工资会重新计算，已过账的不变。
      </ConfirmDialog>
    )
  return (
    <ConfirmDialog
      title="确认删除这条记录？"
      action="删除"
      onConfirm={() => removal.mutateAsync({ params })}
      onClose={onClose}
    >
      {record}将被删除。
    </ConfirmDialog>
  )
}
