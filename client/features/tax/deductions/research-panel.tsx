import { FlaskIcon } from '@phosphor-icons/react/Flask'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { Link } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, type CardFact } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { yearOf } from '#domain/dates.ts'
import { formatFigure, toCents, toDecimal } from '#domain/money.ts'
import { type ResearchExpense, type ResearchSummary, researchExpensesApi } from '#domain/tax/deductions/api.ts'
import { TaxFilingFormStatusLabels } from '#domain/tax/returns/forms.ts'
import { recentYears } from '../recent-years.ts'
import { TaxFilingFormStatusBadge } from '../returns/status-badge.tsx'
import {
  useConfirmRdExpenseDeduction,
  useDeleteRdExpenseDeduction,
  useRdExpenseDeductions,
  useRdExpenseSummary,
} from './deductions.ts'
import { ResearchDialog } from './research-dialog.tsx'

const together = (one: string, other: string): string => toDecimal(toCents(one) + toCents(other))

/** Whatever follows its confirmation is told as filed. */
const statusOf = ({ status }: ResearchExpense) => (status in TaxFilingFormStatusLabels ? status : 'filed')

const columns: Column<ResearchExpense>[] = [
  { title: '年度', value: ({ fiscal_year }) => String(fiscal_year) },
  { title: '季度', value: ({ quarter }) => (quarter ? `Q${quarter}` : '年度') },
  { title: '研发费用', value: ({ total_rd_expense }) => total_rd_expense, isAmount: true },
  { title: '加计扣除', value: ({ super_deduction_amount }) => super_deduction_amount, isAmount: true },
  {
    title: '可扣除总额',
    value: ({ total_rd_expense, super_deduction_amount }) => together(total_rd_expense, super_deduction_amount),
    isAmount: true,
  },
  {
    title: '状态',
    value: (expense) => TaxFilingFormStatusLabels[statusOf(expense)],
    show: (expense) => <TaxFilingFormStatusBadge status={statusOf(expense)} />,
  },
]

export function ResearchPanel() {
  const { may } = usePermissions()
  const today = useToday()
  const [chosen, choose] = useState<string>()
  const year = Number(chosen ?? yearOf(today))
  const list = useRdExpenseDeductions(year)
  const summary = useRdExpenseSummary(year)
  const confirmation = useConfirmRdExpenseDeduction()
  const [isAdding, setAdding] = useState(false)
  const add = () => setAdding(true)
  const [canCreate, canConfirm] = [may(researchExpensesApi.create), may(researchExpensesApi.confirm)]
  const removal = useDeleteRdExpenseDeduction()
  const [removing, setRemoving] = useState<ResearchExpense | null>(null)
  return (
    <>
      <Card>
        <CardBar
          title="研发费用加计扣除"
          note="企业实际发生的研发费用，在据实扣除的基础上加计100%扣除（即实际扣除200%）"
          facts={yearTotals(summary.data)}
        >
          <Choice
            label="年度"
            className="w-28"
            value={String(year)}
            options={recentYears(today, 5)}
            onChange={choose}
          />
          {canCreate && (
            <Button type="button" onClick={add}>
              <PlusIcon aria-hidden />
              新增研发费用
            </Button>
          )}
        </CardBar>
        <DataTable
          label="研发费用加计扣除"
          what="研发费用记录"
          list={list}
          columns={columns}
          currency="CNY"
          keyOf={({ id }) => id}
          actions={
            canCreate || canConfirm
              ? (expense) => (
                  <>
                    {canConfirm && expense.status === 'draft' && (
                      <RowAction
                        isNext
                        aria-label="确认研发费用记录"
                        disabled={confirmation.isPendingOn(expense.id)}
                        onClick={() => confirmation.mutate({ params: { id: expense.id } })}
                      >
                        确认
                      </RowAction>
                    )}
                    <RowActs
                      of="研发费用记录"
                      others={[
                        (expense.status === 'draft' || (canConfirm && expense.status === 'confirmed')) && {
                          label: '删除',
                          isRemoval: true,
                          run: () => setRemoving(expense),
                        },
                      ]}
                    />
                  </>
                )
              : undefined
          }
          empty={
            <EmptyState
              variant="bare"
              icon={FlaskIcon}
              title="暂无研发费用记录"
              description="企业研发费用可享受100%加计扣除优惠，即实际扣除200%。请先录入企业的研发费用支出。"
              {...(canCreate && { action: { label: '新增研发费用', onClick: add } })}
            />
          }
        />
        {isAdding && <ResearchDialog onClose={() => setAdding(false)} />}
        {removing && (
          <ConfirmDialog
            title="删除研发费用记录？"
            action="删除"
            onClose={() => setRemoving(null)}
            onConfirm={() => removal.mutateAsync({ params: { id: removing.id } })}
          >
            {removing.status === 'confirmed'
              ? `加计扣除的 ${formatFigure(removing.super_deduction_amount)} 元将不再抵减应纳税所得额。已确认的申报表不会改变，如有影响请重新生成。`
              : '草稿将被删除。'}
          </ConfirmDialog>
        )}
      </Card>
      <Card>
        <CardBar
          title="技术成果转化备案"
          note="技术成果作价入股可选择递延至转让股权时纳税，符合条件的转化收入可暂不征收个人所得税"
          className="border-b-0"
        >
          <Button asChild variant="outline">
            <Link to="/tech-achievements">进入备案</Link>
          </Button>
        </CardBar>
      </Card>
    </>
  )
}

function yearTotals(summary: ResearchSummary | undefined): readonly CardFact[] {
  if (!summary?.record_count) return []
  const { total_rd_expense: total, total_super_deduction: deduction } = summary
  const figures = { 年度研发费用总额: total, 加计扣除总额: deduction, 实际可扣除总额: together(total, deduction) }
  return Object.entries(figures).map(([name, amount]) => ({ name, value: `${formatFigure(amount)} 元` }))
}
