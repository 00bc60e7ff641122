import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { Link } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Card } from '#client/ui/card.tsx'
import { formatAmount, toCents } from '#domain/money.ts'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'

const sources: Record<FinanceDataQuality['period']['source'], string> = {
  accounting_period: '会计期间',
  as_of: '指定日期',
  calendar_month: '自然月',
}

interface Figure {
  label: string
  value: string | number
  hint: string
  to?: string
  action?: string
}

export function FigureCards({ answer }: { answer: FinanceDataQuality }) {
  const currency = useBookCurrency()
  const { receivables, payables, prepayments, period, quality, links } = answer
  const isReversed = toCents(receivables.reverse_balance) > 0n
  const hasPrepayments = toCents(prepayments.net) > 0n
  const figures: Figure[] = [
    {
      label: '应收账款（客户欠款）',
      value: formatAmount(receivables.normal_balance, currency),
      hint: `${receivables.account_count} 个科目 · ${receivables.entry_count} 张凭证`,
      to: `#${CheckSections.receivables}`,
      action: '按客户查看',
    },
    {
      label: '应收待核对额度',
      value: formatAmount(receivables.reverse_balance, currency),
      hint: isReversed ? '贷方余额，通常是重复记账或单边红冲' : '没有异常方向余额',
      to: `#${CheckSections.reverseBalances}`,
      action: isReversed ? '核对异常科目' : '查看科目余额方向',
    },
    {
      label: '应付账款',
      value: formatAmount(payables.normal_balance, currency),
      hint: `预收/合同负债 ${formatAmount(prepayments.net, currency)}`,
      // Its section is there only when there is something to confirm.
      ...((isReversed || hasPrepayments) && {
        to: `#${CheckSections.prepayments}`,
        action: hasPrepayments ? '确认预收归属' : '查看确认口径',
      }),
    },
    { label: '口径', value: `截至 ${period.end_date}`, hint: `仅已过账 · ${sources[period.source]}` },
    {
      label: '未匹配银行流水',
      value: quality.unmatched_bank_transactions,
      hint: '链接：银行对账',
      to: links.bank_reconciliation,
      action: '去银行对账',
    },
    {
      label: '待处理凭证',
      value: quality.unposted_entries,
      hint: '草稿 + 待审核',
      to: links.journal_entries_pending,
      action: '去审核记账',
    },
    {
      label: '重复流水（行）',
      value: quality.duplicate_bank_transaction_rows,
      hint: `${quality.duplicate_bank_transaction_groups} 组`,
      to: `#${CheckSections.bankLines}`,
      action: '逐组核对',
    },
    {
      label: '重复凭证（张）',
      value: quality.duplicate_posted_voucher_rows,
      hint: `${quality.duplicate_posted_voucher_groups} 组`,
      to: `#${CheckSections.vouchers}`,
      action: '逐组核对',
    },
  ]
  return (
    <div className="@container">
      <div className="grid grid-cols-2 gap-2 @min-3xl:grid-cols-4">
        {figures.map((figure) => (
          <FinanceStatCard key={figure.label} {...figure} />
        ))}
      </div>
    </div>
  )
}

function FinanceStatCard({ label, value, hint, to, action }: Figure) {
  const isLink = to !== undefined
  const content = (
    <>
      <span className="block text-muted-foreground text-xs">{label}</span>
      <span className="block break-words font-semibold text-lg tabular-nums">{value}</span>
      <span className="block text-muted-foreground text-xs tabular-nums">{hint}</span>
      {isLink && (
        <span className="mt-1 flex items-center gap-1 text-primary text-xs">
          {action}
          <ArrowRightIcon aria-hidden className="size-3" />
        </span>
      )}
    </>
  )
  return (
    <Card className="h-full">
      {isLink ? (
        <Link to={to} className="focus-ring block h-full rounded-card px-3 py-2.5 hover:bg-muted/50">
          {content}
        </Link>
      ) : (
        <div className="px-3 py-2.5">{content}</div>
      )}
    </Card>
  )
}
