import { useState } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useReverseJournalEntry } from '#client/features/bookkeeping/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { formatAmount } from '#domain/money.ts'
import type { DuplicateVouchers, FinanceDataQuality } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'
import { DuplicateGroup, DuplicateLine } from './duplicate-group.tsx'
import type { Reversal } from './reversal-notice.tsx'
import { figureOf, SectionCard } from './section-card.tsx'

interface DuplicateVouchersCardProps {
  answer: FinanceDataQuality
  onOpenEntry: ((entryId: string) => void) | undefined
  onReversed: (reversal: Reversal) => void
}

export function DuplicateVouchersCard({ answer, onOpenEntry, onReversed }: DuplicateVouchersCardProps) {
  const currency = useBookCurrency()
  const [asked, setAsked] = useState<{ id: string; label: string } | null>(null)
  const reversing = useReverseJournalEntry()
  const reverse = async ({ id, label }: { id: string; label: string }) => {
    const reversal = await reversing.mutateAsync({ params: { id } })
    onReversed({ entryId: reversal.id, entryNumber: reversal.entry_number, sourceLabel: label })
  }
  const groups = answer.issues.duplicate_posted_vouchers
  return (
    <SectionCard
      id={CheckSections.vouchers}
      title="重复凭证"
      count={answer.quality.duplicate_posted_voucher_groups}
      description="同一天、同一摘要、同一借方合计，且分录（科目、方向、金额）完全相同的已过账凭证出现多次，多数来自重复开票或重复导入。 蓝票与对应的红字冲销票是成对凭证，不会被列在这里。确认后保留一张、红冲其余：红冲会生成一张冲红凭证草稿，经审核并记账后才影响账簿，而不是把差额挂到预收。"
      facts={figureOf('重复凭证（张）', answer.quality.duplicate_posted_voucher_rows)}
      nothing={groups.length === 0 && '没有发现重复凭证'}
    >
      <ul>
        {groups.map((group) => (
          <Group
            key={group.entry_ids.join()}
            group={group}
            total={formatAmount(group.total_debit, currency)}
            onOpenEntry={onOpenEntry}
            onReverse={(id, label) => setAsked({ id, label })}
          />
        ))}
      </ul>
      {asked && (
        <ConfirmDialog
          title="红冲这张凭证？"
          action="生成冲红凭证"
          variant="default"
          onConfirm={() => reverse(asked)}
          onClose={() => setAsked(null)}
        >
          将根据「{asked.label}」生成一张冲红凭证草稿：原凭证保留不动，冲红凭证需要再经过审核与记账才会影响账簿。
        </ConfirmDialog>
      )}
    </SectionCard>
  )
}

interface GroupProps {
  group: DuplicateVouchers
  total: string
  onOpenEntry: ((entryId: string) => void) | undefined
  onReverse: (id: string, label: string) => void
}

function Group({ group, total, onOpenEntry, onReverse }: GroupProps) {
  const mayReverse = usePermissions().may(journalEntriesApi.reverse)
  // One of them is real and stays.
  const isOneTooMany = group.entry_ids.length - group.reversed_entry_ids.length > 1
  return (
    <DuplicateGroup
      head={
        <>
          <span>{group.date}</span>
          <span>{total}</span>
          <ToneBadge tone="warning">{group.voucher_count} 张</ToneBadge>
          <span className="min-w-0 break-words font-normal">{group.description || '—'}</span>
        </>
      }
    >
      {group.entry_ids.map((id, place) => {
        const number = group.entry_numbers[place]
        return (
          <DuplicateLine key={id} text={number || `第 ${place + 1} 张`}>
            {onOpenEntry && (
              <RowAction aria-label={`查看凭证 ${number ?? ''}`.trim()} onClick={() => onOpenEntry(id)}>
                查看
              </RowAction>
            )}
            {group.reversed_entry_ids.includes(id) ? (
              <ToneBadge>已冲红</ToneBadge>
            ) : (
              isOneTooMany && (
                <RowAction
                  isNext
                  aria-label={number && `红冲这张 ${number}`}
                  disabled={!mayReverse}
                  title={mayReverse ? undefined : '当前角色没有凭证过账权限，请联系工作区管理员'}
                  onClick={() => onReverse(id, `${group.description || '重复凭证'} ${total}`)}
                >
                  红冲这张
                </RowAction>
              )
            )}
          </DuplicateLine>
        )
      })}
    </DuplicateGroup>
  )
}
