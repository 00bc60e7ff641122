import type { Column } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import type { ExpenseClaim } from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { ExpenseClaimStatusBadge } from './claim-looks.tsx'

export const claimColumns: Column<ExpenseClaim>[] = [
  { title: '单号', value: ({ claim_number }) => claim_number, width: 'w-40' },
  { title: '标题', value: ({ title }) => title },
  {
    title: '申请人',
    value: ({ applicant_name, applicant_email }) => applicant_name || applicant_email || '-',
    width: 'w-36',
    isWideOnly: true,
  },
  {
    title: '金额',
    value: ({ total_amount }) => total_amount,
    show: ({ total_amount, currency }) => formatClaimAmount(total_amount, currency),
    isAmount: true,
    width: 'w-36',
  },
  {
    title: '状态',
    value: ({ status }) => ExpenseClaimStatusLabels[status],
    show: ({ status }) => <ExpenseClaimStatusBadge status={status} />,
    width: 'w-28',
  },
  {
    title: '提交时间',
    value: ({ submitted_at }) => momentText(submitted_at, 'day'),
    width: 'w-28',
    isWideOnly: true,
  },
]

/** A phone's row: what for and how much first, then whose it is and where it stands. */
export const ClaimCard = ({ claim, onOpen }: { claim: ExpenseClaim; onOpen: () => void }) => (
  <button
    type="button"
    className="focus-ring grid w-full grid-cols-1 gap-1 rounded-button text-left text-muted-foreground text-xs tabular-nums"
    onClick={onOpen}
  >
    <span className="flex items-baseline gap-3 text-foreground text-sm">
      <span className="min-w-0 flex-1 truncate">{claim.title}</span>
      <span className="font-semibold">{formatClaimAmount(claim.total_amount, claim.currency)}</span>
    </span>
    <span className="flex items-center gap-2">
      <span className="min-w-0 flex-1 truncate">
        {claim.claim_number} · {claim.applicant_name || claim.applicant_email}
      </span>
      <ExpenseClaimStatusBadge status={claim.status} />
    </span>
  </button>
)
