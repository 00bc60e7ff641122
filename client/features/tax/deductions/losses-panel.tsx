import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { TrendDownIcon } from '@phosphor-icons/react/TrendDown'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { toCents, toDecimal } from '#domain/money.ts'
import { type TaxLoss, taxLossesApi } from '#domain/tax/deductions/api.ts'
import { useDeleteTaxLossCarryforward, useTaxLossCarryforwards } from './deductions.ts'
import { LossDialog } from './loss-dialog.tsx'

const states = { active: '可用', exhausted: '已用完', expired: '已过期' } as const

const usedOf = ({ original_amount, remaining_amount }: TaxLoss): string =>
  toDecimal(toCents(original_amount) - toCents(remaining_amount))

const columns: Column<TaxLoss>[] = [
  { title: '亏损年度', value: ({ loss_year }) => String(loss_year) },
  { title: '原始金额', value: ({ original_amount }) => original_amount, isAmount: true },
  { title: '剩余金额', value: ({ remaining_amount }) => remaining_amount, isAmount: true },
  { title: '已使用', value: usedOf, isAmount: true },
  { title: '到期年度', value: ({ expiry_year }) => String(expiry_year) },
  {
    title: '状态',
    value: ({ status }) => states[status],
    show: ({ status }) => <StateBadge>{states[status]}</StateBadge>,
  },
]

export function LossesPanel() {
  const { may } = usePermissions()
  const list = useTaxLossCarryforwards()
  const removal = useDeleteTaxLossCarryforward()
  const [isAdding, setAdding] = useState(false)
  const add = () => setAdding(true)
  const canManage = may(taxLossesApi.create)
  return (
    <Card>
      <CardBar title="亏损弥补结转管理" note="企业发生的亏损可向后结转5年（高新技术企业10年）用于抵扣未来应纳税所得额">
        {canManage && (
          <Button type="button" onClick={add}>
            <PlusIcon aria-hidden />
            新增亏损记录
          </Button>
        )}
      </CardBar>
      <DataTable
        label="亏损弥补结转"
        what="亏损记录"
        list={list}
        columns={columns}
        currency="CNY"
        keyOf={({ id }) => id}
        actions={
          canManage
            ? ({ id, loss_year }) => (
                <RowAction
                  icon={TrashIcon}
                  title="删除"
                  aria-label={`删除${loss_year}年度亏损`}
                  disabled={removal.isPendingOn(id)}
                  onClick={() => removal.mutate({ params: { id } })}
                />
              )
            : undefined
        }
        empty={
          <EmptyState
            variant="bare"
            icon={TrendDownIcon}
            title="暂无亏损记录"
            description="企业亏损可以向后结转5年（高新技术企业10年）进行税前弥补。请先录入企业的年度亏损金额。"
            {...(canManage && { action: { label: '新增亏损', onClick: add } })}
          />
        }
      />
      {isAdding && <LossDialog onClose={() => setAdding(false)} />}
    </Card>
  )
}
