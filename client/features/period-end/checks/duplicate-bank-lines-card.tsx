import { useState } from 'react'
import { Link } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import type { FinancePeek } from '#client/features/ledgers/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import { formatAmount } from '#domain/money.ts'
import type { DuplicateBankTransactions, FinanceDataQuality } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'
import { type BankLineAct, BankLineQuestion } from './bank-line-question.tsx'
import { DuplicateGroup, DuplicateLine } from './duplicate-group.tsx'
import { figureOf, SectionCard } from './section-card.tsx'

interface Described {
  counterparty?: string | null | undefined
  description?: string | null | undefined
  reference_number?: string | null | undefined
}

const describe = ({ counterparty, description, reference_number }: Described): string[] => [
  counterparty || '对方未标注',
  description || '无摘要',
  reference_number || '无流水号',
]

interface DuplicateBankLinesCardProps {
  answer: FinanceDataQuality
  openPeek: (peek: FinancePeek) => void
}

export function DuplicateBankLinesCard({ answer: { quality, issues }, openPeek }: DuplicateBankLinesCardProps) {
  const currency = useBookCurrency()
  const { canEdit } = usePermissions()
  const open = (id: string) => openPeek({ kind: 'bank', id })
  const [asked, setAsked] = useState<BankLineAct | null>(null)
  const ignored = issues.ignored_bank_transactions
  return (
    <SectionCard
      id={CheckSections.bankLines}
      title="重复银行流水"
      count={quality.duplicate_bank_transaction_groups}
      description="同一账户、同一天、同一方向、同一金额，并且流水号相同（源文件没有流水号时要求对方户名与摘要相同）的流水才会判为重复。 同一笔收款只能冲抵一次应收：保留真实的那笔，其余标记为重复（保留记录，不物理删除）；已匹配的流水需先在银行对账中取消匹配。"
      facts={figureOf('重复流水（行）', quality.duplicate_bank_transaction_rows)}
      nothing={issues.duplicate_bank_transactions.length + ignored.length === 0 && '没有发现重复流水'}
    >
      {issues.duplicate_bank_transactions.length > 0 && (
        <ul>
          {issues.duplicate_bank_transactions.map((group) => (
            <Group
              key={group.transaction_ids.join()}
              group={group}
              currency={currency}
              onOpen={open}
              onAsk={setAsked}
            />
          ))}
        </ul>
      )}
      {ignored.length > 0 && (
        <section aria-label="已标记为重复的流水" className="border-t px-table-cell-x py-2.5 text-sm">
          <h3 className="flex items-center gap-2 font-medium">
            已标记为重复的流水
            <ToneBadge>{quality.ignored_bank_transactions}</ToneBadge>
          </h3>
          <p className="text-muted-foreground text-xs">
            这些流水不参与对账匹配，因此不会出现在银行对账的待匹配列表里；确认是重复的可以保留，标错的在这里恢复。
            {quality.ignored_bank_transactions > ignored.length && ` 仅显示最近 ${ignored.length} 笔。`}
          </p>
          <ul className="mt-1">
            {ignored.map((line) => (
              <DuplicateLine
                key={line.transaction_id}
                text={[line.transaction_date, ...describe(line), formatAmount(line.amount, currency)].join(' · ')}
              >
                <RowAction
                  aria-label={`查看流水 ${line.reference_number || line.transaction_id}`}
                  onClick={() => open(line.transaction_id)}
                >
                  查看
                </RowAction>
                <RowAction
                  isNext
                  aria-label="恢复为未匹配流水"
                  disabled={!canEdit}
                  title={canEdit ? undefined : mayNotEdit}
                  onClick={() =>
                    setAsked({
                      kind: 'restore',
                      id: line.transaction_id,
                      label: `${line.transaction_date} ${formatAmount(line.amount, currency)}`,
                    })
                  }
                >
                  恢复
                </RowAction>
              </DuplicateLine>
            ))}
          </ul>
        </section>
      )}
      {asked && <BankLineQuestion act={asked} onClose={() => setAsked(null)} />}
    </SectionCard>
  )
}

interface GroupProps {
  group: DuplicateBankTransactions
  currency: string
  onOpen: (id: string) => void
  onAsk: (act: BankLineAct) => void
}

const Group = ({ group, currency, onOpen, onAsk }: GroupProps) => (
  <DuplicateGroup
    head={
      <>
        <span>{group.transaction_date}</span>
        <span>{formatAmount(group.amount, currency)}</span>
        <ToneBadge tone="warning">{group.duplicate_count} 笔</ToneBadge>
        {group.bank_account_name && <span className="font-normal">{group.bank_account_name}</span>}
        <Link
          to={group.reconciliation_url}
          className="focus-ring ml-auto rounded-button font-normal text-primary underline-offset-4 hover:underline"
        >
          去对账
        </Link>
      </>
    }
  >
    {group.transaction_ids.map((id, place) => {
      const status = group.statuses[place]
      const facts = describe({
        counterparty: group.counterparties[place],
        description: group.descriptions[place],
        reference_number: group.reference_numbers[place],
      })
      return (
        <DuplicateLine key={id} text={[...facts, status ? BankLineStatusLabels[status] : '未知状态'].join(' · ')}>
          <RowAction aria-label="查看流水详情" onClick={() => onOpen(id)}>
            查看
          </RowAction>
          {status === 'ignored' ? (
            <ToneBadge>已标记重复</ToneBadge>
          ) : (
            <MarkButton
              isMatched={status === 'matched' || status === 'manual'}
              onClick={() =>
                onAsk({
                  kind: 'ignore',
                  id,
                  label: `${group.transaction_date} ${formatAmount(group.amount, currency)}`,
                })
              }
            />
          )}
        </DuplicateLine>
      )
    })}
  </DuplicateGroup>
)

const mayNotEdit = '当前角色没有账务编辑权限，请联系工作区管理员'

function MarkButton({ isMatched, onClick }: { isMatched: boolean; onClick: () => void }) {
  const { canEdit } = usePermissions()
  const obstacle = canEdit ? isMatched && '已匹配流水需先在银行对账中取消匹配' : mayNotEdit
  return (
    <RowAction isNext disabled={obstacle !== false} title={obstacle || undefined} onClick={onClick}>
      标记为重复
    </RowAction>
  )
}
