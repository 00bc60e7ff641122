import { useBankTransaction } from '#client/features/bookkeeping/index.ts'
import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import { formatAmount } from '#domain/money.ts'

interface BankLinePeekProps {
  id: string
  onOpenEntry: ((entryId: string) => void) | undefined
}

export const BankLinePeek = ({ id, onOpenEntry }: BankLinePeekProps) => (
  <ListState
    list={useBankTransaction(id)}
    what="银行流水"
    failure="流水加载失败，请关闭后重试"
    loading={<LoadingIndicator label="正在加载流水" tone="muted" className="py-16" />}
  >
    {(line) => <BankLine line={line} onOpenEntry={onOpenEntry} />}
  </ListState>
)

function BankLine({ line, onOpenEntry }: Pick<BankLinePeekProps, 'onOpenEntry'> & { line: BankTransaction }) {
  const entryId = line.matched_journal_entry_id
  return (
    <div className="grid justify-items-start gap-4">
      <dl className="grid w-full grid-cols-2 gap-x-4 gap-y-3 rounded-card border p-4 md:grid-cols-4">
        <Fact name="交易日期">{line.transaction_date}</Fact>
        <Fact name="收支方向">{line.transaction_type === 'credit' ? '收入' : '支出'}</Fact>
        <Fact name="金额">
          <span className="font-semibold tabular-nums">{formatAmount(line.amount, line.currency || 'CNY')}</span>
        </Fact>
        <Fact name="状态">
          <StateBadge>{BankLineStatusLabels[line.status]}</StateBadge>
        </Fact>
        <Fact name="流水号">
          {line.reference_number ? <span className="font-mono">{line.reference_number}</span> : '无流水号'}
        </Fact>
        <Fact name="对方户名">{line.counterparty || '未标注'}</Fact>
        <Fact name="摘要" isWide>
          {line.description || '无摘要'}
        </Fact>
        {line.notes && (
          <Fact name="备注" isWide>
            {line.notes}
          </Fact>
        )}
      </dl>
      {entryId && onOpenEntry && (
        <Button type="button" variant="outline" onClick={() => onOpenEntry(entryId)}>
          查看对应凭证
        </Button>
      )}
    </div>
  )
}
