import { useState } from 'react'
import { bookFamilies } from '#client/core/books.ts'
import { forAll, tellTally } from '#client/core/query/for-all.ts'
import { call } from '#client/core/request/call.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { formatAmount, sumOf, toCents } from '#domain/money.ts'
import { type IncomeEntry, incomeApis } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { payeeOf, shownTax } from './texts.ts'

interface BatchButtonsProps {
  register: IncomeRegister
  selected: readonly IncomeEntry[]
  onDone: () => void
}

/** Posts or deletes the ticked entries, after a question that says how many. */
export function BatchButtons({ register, selected, onDone }: BatchButtonsProps) {
  const { may } = usePermissions()
  const { post, remove } = incomeApis[register.kind]
  const [asked, ask] = useState<'post' | 'delete'>()
  const taxOf = (entry: IncomeEntry) => toCents(shownTax(register, entry).income_tax)
  const drafts = selected.filter(({ status }) => status === 'draft')
  const run = async (what: string, entries: readonly IncomeEntry[], work: (entry: IncomeEntry) => Promise<unknown>) => {
    const tally = await forAll(entries, work, {
      action: what,
      nameOf: (entry) => payeeOf(register, entry),
      refreshes: bookFamilies,
    })
    onDone()
    tellTally(`批量${what}`, tally, `批量${what}完成：${what === '删除' ? '已删除' : '成功'} ${tally.succeeded} 条`)
  }
  return (
    <>
      {register.batch === 'post and delete' && may(post) && (
        <Button type="button" variant="outline" disabled={drafts.length === 0} onClick={() => ask('post')}>
          批量过账 ({drafts.length})
        </Button>
      )}
      {may(remove) && (
        <Button type="button" variant="outline" onClick={() => ask('delete')}>
          {register.batch === 'delete' ? '删除所选' : '批量删除'} ({selected.length})
        </Button>
      )}
      {asked === 'post' && (
        <ConfirmDialog
          title={`确认过账 ${drafts.length} 条记录？`}
          action="确认过账"
          busy="过账中..."
          variant="default"
          onConfirm={() =>
            run('过账', drafts, (entry) => call(post, { params: { id: entry.id }, body: shownTax(register, entry) }))
          }
          onClose={() => ask(undefined)}
        >
          {register.kind !== 'pension_deduction' && `代扣个税合计 ${formatAmount(sumOf(drafts.map(taxOf)))}。`}
          过账后记录将被锁定。
        </ConfirmDialog>
      )}
      {asked === 'delete' && (
        <ConfirmDialog
          title={`确认删除 ${selected.length} 条记录？`}
          action="删除"
          onConfirm={() => run('删除', selected, ({ id }) => call(remove, { params: { id } }))}
          onClose={() => ask(undefined)}
        >
          此操作不可撤销。
        </ConfirmDialog>
      )}
    </>
  )
}
