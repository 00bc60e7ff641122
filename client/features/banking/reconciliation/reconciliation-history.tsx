import type { Icon } from '@phosphor-icons/react'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { XIcon } from '@phosphor-icons/react/X'
import { useNavigate } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { ReconciliationStatusLabels } from '#domain/banking/labels.ts'
import type { ReconciliationRecord, ReconciliationStatus } from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'
import { useReconciliationRecords } from './reconciliation-data.ts'

const looks: Record<ReconciliationStatus, { tone: Tone; icon: Icon; iconLook: string }> = {
  completed: { tone: 'success', icon: CheckIcon, iconLook: 'bg-success/10 text-success' },
  in_progress: { tone: 'warning', icon: WarningIcon, iconLook: 'bg-warning/10 text-warning' },
  failed: { tone: 'destructive', icon: XIcon, iconLook: 'bg-destructive/10 text-destructive' },
}

export function ReconciliationHistory({ onViewDetails }: { onViewDetails: (id: string) => void }) {
  const navigate = useNavigate()
  const records = useReconciliationRecords()
  return (
    <Card>
      <CardBar title="对账历史" note="查看过去的对账记录和操作日志" />
      <ListState list={records} what="对账记录">
        {(list) =>
          list.length > 0 ? (
            <ul className="divide-y">
              {list.map((record) => (
                <RecordRow key={record.id} record={record} onOpen={() => onViewDetails(record.id)} />
              ))}
            </ul>
          ) : (
            <EmptyState
              variant="bare"
              icon={ScalesIcon}
              title="暂无对账记录"
              description="银行对账用于核对企业账面银行余额与银行流水是否一致。请先导入银行流水并生成调节表。"
              action={{ label: '开始对账', onClick: () => void navigate('/reconciliation?tab=accounts') }}
            />
          )
        }
      </ListState>
    </Card>
  )
}

function RecordRow({ record, onOpen }: { record: ReconciliationRecord; onOpen: () => void }) {
  const bookCurrency = useBookCurrency()
  const { tone, icon: StatusIcon, iconLook } = looks[record.status]
  return (
    // The button inside does the same for the keyboard.
    // biome-ignore lint/a11y/useKeyWithClickEvents: see above
    <li
      className="flex cursor-pointer items-center gap-3 px-table-cell-x py-2.5 hover:bg-muted/50"
      onClick={() => !getSelection()?.toString() && onOpen()}
    >
      <span className={cn('flex size-8 shrink-0 items-center justify-center rounded-full', iconLook)}>
        <StatusIcon aria-hidden weight="bold" />
      </span>
      <div className="grid min-w-0 flex-1 gap-0.5">
        <p className="flex flex-wrap items-center gap-x-2 font-medium">
          {record.bank_account_name}对账
          <ToneBadge tone={tone}>{ReconciliationStatusLabels[record.status]}</ToneBadge>
        </p>
        <p className="flex flex-wrap gap-x-4 text-muted-foreground text-sm tabular-nums">
          <span>
            对账期间: <span className="whitespace-nowrap">{record.period_start}</span> 至{' '}
            <span className="whitespace-nowrap">{record.period_end}</span>
          </span>
          <span>调节差额: {formatAccountAmount(record.difference, record.currency || bookCurrency)}</span>
        </p>
      </div>
      <div className="grid shrink-0 justify-items-end">
        <Button
          type="button"
          size="sm"
          variant="ghost"
          aria-label={`查看详情 ${record.bank_account_name} ${record.period_end}`}
        >
          查看详情
        </Button>
        <Moment at={record.created_at} form="plainDay" className="px-2 text-muted-foreground text-xs" />
      </div>
    </li>
  )
}
