import { Link } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import type { FinanceDataQuality } from '#domain/period-end/api.ts'
import { CheckSections } from '#domain/period-end/close-checklist.ts'
import { SectionCard } from './section-card.tsx'

export function PrepaymentGuidanceCard({ answer }: { answer: FinanceDataQuality }) {
  const currency = useBookCurrency()
  const { may } = usePermissions()
  const { receivables, prepayments, links } = answer
  if (toCents(receivables.reverse_balance) <= 0n && toCents(prepayments.net) <= 0n) return null
  return (
    <SectionCard
      id={CheckSections.prepayments}
      title="预收 / 合同负债的确认"
      description="贷方余额不等于预收：重复开票或重复收款造成的贷方余额应当红冲；只有客户确实先付款、商品或服务尚未交付的部分，才应重分类到合同负债（2203）并按期间列报。"
    >
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-table-cell-x py-2.5 text-sm">
        <p className="tabular-nums">
          当前应收贷方余额 {formatAmount(receivables.reverse_balance, currency)}；已记入合同负债/预收{' '}
          {formatAmount(prepayments.net, currency)}
        </p>
        <div className="flex flex-wrap gap-2 md:ml-auto">
          <Button asChild variant="outline" size="sm">
            <Link to={links.receivables_ledger}>查看应收明细账</Link>
          </Button>
          {may(journalEntriesApi.create) && (
            <Button asChild variant="outline" size="sm">
              <Link to="/journal-entries/new">生成调整凭证</Link>
            </Button>
          )}
        </div>
      </div>
    </SectionCard>
  )
}
